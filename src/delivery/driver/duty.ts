import { locationModal } from '#ordering/discovery';
import { serverTime } from '#platform';
import { positionAt } from '#platform/maps';
import { type Coordinates, driverPath, type GeoPosition, isPlatformStaff } from '#records';
import { tellFailure } from '#ui';
import { takeInHand } from './accepted';
import { updateStatus } from './drive/progress';
import type { DriverPage } from './driver.page';
import { keepSearching } from './search/search';

const TICK_MS = 5000;
/** About every two minutes. */
const TICKS_TO_A_STORED_POSITION = 24;

export async function enter(page: DriverPage) {
  const { gv, held } = page;
  gv.watchingToast?.dismiss();
  const user = await held.latest('user', page.authdata.knownUser());
  if (!user?.driver && !isPlatformStaff(user)) return void page.nav.navigateBack('/home');

  page.messages.toast('Start delivery searching!', { position: 'top' });
  held.open('awake', () => {
    void page.shell.screen.keepAwake(true);
    return () => void page.shell.screen.keepAwake(false);
  });
  page.chkdriverhasdelivery();
  page.getdriverdata();
  void compareClocks(page);
  held.every('ticks', TICK_MS, () => held.has('locating') || void page.getposition());
  await page.getposition();
}

export function leave(page: DriverPage) {
  page.held.releaseAll();
  takeInHand(page, undefined);
  Object.assign(page, { acceptedList: undefined, searchCentre: undefined, deliveryitem: [], count: 0 });
}

async function compareClocks(page: DriverPage) {
  const asked = Date.now();
  const told = await page.serverTime.getServerTime().catch(() => undefined);
  // After a slow answer nobody knows when the server looked at its clock.
  if (told && Date.now() - asked < TICK_MS) page.clockOffset = told.getTime() - (asked + Date.now()) / 2;
}

/** One tick: everything that depends on where the driver is. */
export async function getposition(page: DriverPage) {
  const { gv, held } = page;
  const isTest = gv.user?.admin && !page.shell.native;
  const found = await held.latest('locating', isTest ? testposition(page) : page.shell.geolocation.current().catch(() => undefined));
  held.release('locating');
  if (!found) {
    if (page.item && !page.position && !page.positionFailed)
      page.messages.toast("Sorry, Can't find driver's position. Please reenter this page.");
    page.positionFailed = true;
    return;
  }

  page.curlat = found.latitude;
  page.curlng = found.longitude;
  page.positionFailed = false;
  if (page.count % TICKS_TO_A_STORED_POSITION === 0) void updatePosition(page, found);
  keepSearching(page);
  void updateStatus(page);
  page.count++;
}

/** An administrator in a browser drives from the place in the location setting. */
async function testposition(page: DriverPage): Promise<Coordinates | undefined> {
  const chosen = () => {
    const { lat, lng } = page.gv.locsetting;
    return lat == null || lng == null ? undefined : { latitude: lat, longitude: lng };
  };
  if (!chosen()) await page.showlocation();
  return chosen();
}

export const showlocation = (page: DriverPage) => page.dialogs.open(page.held, locationModal, { forDriver: true });

/** With the first position the driver goes on duty, if the address asks for that. */
async function updatePosition(page: DriverPage, { latitude, longitude }: Coordinates) {
  const uid = page.gv.user?.uid;
  if (!uid || (page.ondrive && page.db.offline)) return;
  const whereabouts = { position: positionAt({ latitude, longitude }), lastupdate: serverTime() };
  try {
    if (!page.ondrive && page.route.snapshot.paramMap.has('ondrive')) await startDrive(page, uid, whereabouts);
    else await page.db.update(driverPath(uid), whereabouts);
  } catch (error) {
    console.warn("The driver's position was not stored.", error);
  }
}

async function startDrive(
  page: DriverPage,
  uid: string,
  whereabouts: { position: GeoPosition; lastupdate: ReturnType<typeof serverTime> },
) {
  await page.db.merge(driverPath(uid), { ondrive: true, ...whereabouts });
  page.ondrive = true;
}

/** Also ends a duty that an earlier visit began, when this one never got a position. */
export async function endDrive(page: DriverPage) {
  const uid = page.gv.user?.uid;
  try {
    if (uid && page.route.snapshot.paramMap.has('ondrive')) await page.db.merge(driverPath(uid), { ondrive: false });
  } catch (error) {
    return tellFailure(page.messages, 'You are still on duty.', error);
  }
  page.ondrive = false;
  if (page.searchCentre) page.messages.toast('Stopped delivery searching..');
  await page.nav.navigateBack('/home');
}
