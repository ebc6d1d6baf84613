import type { HomePage } from '../home.page';

const loadDevices = () => import('#app/devices');

/** Goes on when the page is left meanwhile. The registry itself listens for the shop's requests to register again. */
export async function checkDevice(page: HomePage) {
  try {
    const { DeviceService } = await loadDevices();
    await page.injector.get(DeviceService).checkDeviceInfo();
  } catch (error) {
    console.warn('The device was not registered.', error);
  }
}

export async function offerDeviceTools(page: HomePage) {
  const choice = await page.messages.sheet({ header: 'Device', buttons: ['Edit Device Name', 'Active Device List'] });
  if (choice === 'Edit Device Name') await page.changeDeviceName();
  if (choice === 'Active Device List') await page.openDeviceInfoModal();
}

export async function renameDevice(page: HomePage) {
  const { DeviceService } = await loadDevices();
  await page.injector.get(DeviceService).changeDeviceName();
}

export async function listDevices(page: HomePage) {
  const { deviceInfoModal } = await loadDevices();
  await page.dialogs.open(page.heldInView, deviceInfoModal, {});
}
