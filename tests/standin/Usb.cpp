// The functions of libusb that the system calls, as far as it uses them. Each transfer is one message.
#pragma GCC visibility push(default)
#include <libusb.h>
#pragma GCC visibility pop

#include <array>

#include "tests/standin/Connection.h"

using namespace board::standin;

struct libusb_context {};

// A copy of what the board told, owned by the list that libusb_get_device_list makes.
struct libusb_device {
    UsbDescription description;
};

// The connection stands for the opened device: later calls don't name it again, and deleting the
// handle closes the socket.
struct libusb_device_handle {
    Connection connection;
};

namespace {

// Sets the room for the board's answer. Connection::call takes a longer one as Gone.
constexpr std::size_t kMostDevices = 128;

int resultOf(const Reply& reply) {
    // In the order of the values of Outcome, which serve as the index. A new outcome needs its
    // entry here, or the access runs past the end.
    constexpr int kResults[] = {LIBUSB_SUCCESS,         LIBUSB_ERROR_ACCESS,  LIBUSB_ERROR_NO_DEVICE,
                                LIBUSB_ERROR_BUSY,      LIBUSB_ERROR_TIMEOUT, LIBUSB_ERROR_PIPE,
                                LIBUSB_ERROR_NOT_FOUND, LIBUSB_ERROR_OVERFLOW};
    return kResults[static_cast<std::size_t>(reply.outcome)];
}

// One interface with two bulk endpoints.
struct Configuration : libusb_config_descriptor {
    // The base holds pointers to the members below, so an object must stay where it was made; a
    // copy would still point into the first. Bit 7 of an address is the direction: 0x02 takes data
    // from the host, 0x86 delivers it.
    explicit Configuration(std::uint16_t packetSize) : libusb_config_descriptor{} {
        endpoints[0].bEndpointAddress = 0x02;
        endpoints[1].bEndpointAddress = 0x86;
        for (libusb_endpoint_descriptor& endpoint : endpoints) endpoint.wMaxPacketSize = packetSize;
        setting.bNumEndpoints = 2;
        setting.endpoint = endpoints;
        bNumInterfaces = 1;
        interface = &onlyInterface;
        MaxPower = 150;
    }

    libusb_endpoint_descriptor endpoints[2]{};
    libusb_interface_descriptor setting{};
    libusb_interface onlyInterface{&setting, 1};
};

}  // namespace

int libusb_init(libusb_context** context) {
    *context = new libusb_context;
    return LIBUSB_SUCCESS;
}

void libusb_exit(libusb_context* context) { delete context; }

ssize_t libusb_get_device_list(libusb_context*, libusb_device*** list) {
    std::array<UsbDescription, kMostDevices> devices;
    const std::span bytes(reinterpret_cast<std::uint8_t*>(devices.data()), sizeof devices);
    // The reply's length is in bytes, so dividing by the size of one description gives the number
    // of devices.
    const std::size_t count = Connection().call(Call::ListUsb, 0, {}, {}, bytes).length / sizeof devices[0];
    *list = new libusb_device* [count + 1] {};
    // The array has one element more than there are devices. It stays null and ends the loop in
    // libusb_free_device_list.
    for (std::size_t i = 0; i < count; ++i) (*list)[i] = new libusb_device{devices[i]};
    return static_cast<ssize_t>(count);
}

// Deletes the devices whatever the second argument says, so none may be used afterwards. Open
// handles go on working, since they keep nothing of the device.
void libusb_free_device_list(libusb_device** list, int) {
    for (libusb_device** device = list; *device; ++device) delete *device;
    delete[] list;
}

// All fields that aren't set here read as zero.
int libusb_get_device_descriptor(libusb_device* device, libusb_device_descriptor* descriptor) {
    *descriptor = {};
    descriptor->idVendor = device->description.vendor;
    descriptor->idProduct = device->description.product;
    descriptor->bNumConfigurations = 1;
    return LIBUSB_SUCCESS;
}

std::uint8_t libusb_get_bus_number(libusb_device* device) { return device->description.bus; }
std::uint8_t libusb_get_device_address(libusb_device* device) { return device->description.address; }

// Each device has a single configuration, so the index doesn't matter. The caller gives the result
// back through libusb_free_config_descriptor.
int libusb_get_config_descriptor(libusb_device* device, std::uint8_t,
                                 libusb_config_descriptor** configuration) {
    *configuration = new Configuration(device->description.packetSize);
    return LIBUSB_SUCCESS;
}

void libusb_free_config_descriptor(libusb_config_descriptor* configuration) {
    // The object was made as a Configuration, and the base has no virtual destructor, so it must
    // be deleted as what it is.
    delete static_cast<Configuration*>(configuration);
}

int libusb_open(libusb_device* device, libusb_device_handle** handle) {
    *handle = new libusb_device_handle;
    const int result = resultOf((*handle)->connection.call(Call::OpenUsb, device->description.address));
    // After a failure the handle no longer exists, and the caller must not close it.
    if (result != LIBUSB_SUCCESS) delete *handle;
    return result;
}

void libusb_close(libusb_device_handle* handle) { delete handle; }

// There is only one interface, so its number isn't sent.
int libusb_claim_interface(libusb_device_handle* handle, int) {
    return resultOf(handle->connection.call(Call::Claim));
}

int libusb_release_interface(libusb_device_handle* handle, int) {
    return resultOf(handle->connection.call(Call::Release));
}

int libusb_set_interface_alt_setting(libusb_device_handle* handle, int, int) {
    return resultOf(handle->connection.call(Call::ResetInterface));
}

// The setup travels as the first part of the data. Bytes to write follow as the second part, while
// bytes to read come back in the reply.
int libusb_control_transfer(libusb_device_handle* handle, std::uint8_t type, std::uint8_t request,
                            std::uint16_t value, std::uint16_t index, unsigned char* data,
                            std::uint16_t length, unsigned) {
    const libusb_control_setup setup = {type, request, value, index, length};
    const std::span<std::uint8_t> bytes(data, length), none;
    const bool reads = type & LIBUSB_ENDPOINT_IN;
    const Reply reply = handle->connection.call(Call::Control, 0,
                                                {reinterpret_cast<const std::uint8_t*>(&setup), sizeof setup},
                                                reads ? none : bytes, reads ? bytes : none);
    // A read may deliver less than was asked for, so it answers the reply's length. A write that
    // is done counts as complete.
    return reply.outcome != Outcome::Done ? resultOf(reply) : static_cast<int>(reads ? reply.length : length);
}

// Endpoint 0x86 has the direction bit set and reads, 0x02 writes. After a failed write the count
// is the one from the reply, not the full length, which only a finished write reports. The time
// limit isn't passed on.
int libusb_bulk_transfer(libusb_device_handle* handle, unsigned char endpoint, unsigned char* data,
                         int length, int* transferred, unsigned) {
    const std::span<std::uint8_t> bytes(data, static_cast<std::size_t>(length)), none;
    const bool reads = endpoint & LIBUSB_ENDPOINT_IN;
    const Reply reply =
        handle->connection.call(Call::Bulk, endpoint, reads ? none : bytes, {}, reads ? bytes : none);
    *transferred = reads || reply.outcome != Outcome::Done ? static_cast<int>(reply.length) : length;
    return resultOf(reply);
}
