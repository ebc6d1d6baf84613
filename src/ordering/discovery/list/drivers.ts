import { keepWatching } from '#platform';
import { watchNearby } from '#platform/maps';
import { type Coordinates, driverPath, type DriverRecord, driversPath, type Query, toDate, userPath } from '#records';
import { askOnce, tellFailure } from '#ui';
import type { ListPage } from './list.page';

const DRIVER_KM = 6;
/** A phone that has gone dead still says that its driver is on duty. */
const SILENT_MS = 10 * 60_000;

const isHeardOf = ({ lastupdate }: DriverRecord) => Date.now() - (toDate(lastupdate ?? null)?.getTime() ?? Infinity) < SILENT_MS;

const onDuty: Query<DriverRecord> = { collection: driversPath, where: [['ondrive', '==', true]] };

export function followDrivers(page: ListPage, centre: Coordinates) {
  const { held, db } = page;
  page.deliveryAvailableArea = undefined;
  held.open('nearDrivers', () =>
    watchNearby(
      db,
      onDuty,
      { field: 'position', centre, radiusKm: DRIVER_KM },
      {
        next: found => (page.deliveryAvailableArea = found.some(({ data }) => isHeardOf(data))),
        failed: () => (page.deliveryAvailableArea ??= false),
      },
    ),
  );
  void followNames(page);
}

/** After a reload, the page is there before the session. */
async function followNames(page: ListPage) {
  const { held, db, authdata } = page;
  const user = await held.latest('session', authdata.knownUser());
  if (user?.admin) held.open('allDrivers', () => keepWatching(db, onDuty, { next: ({ docs }) => void nameDrivers(page, docs) }));
}

/** Drivers report their position all the time, so a name is read only once. */
async function nameDrivers(page: ListPage, drivers: { id: string }[]) {
  const named = async (uid: string) => {
    const known = page.activeDrivers.find(driver => driver.uid === uid);
    const name = known?.name ?? (await page.db.get(userPath(uid)).catch(() => undefined))?.name;
    return name == null ? [] : [{ name, uid }];
  };
  page.activeDrivers = (await page.held.latest('driverNames', Promise.all(drivers.map(({ id }) => named(id))))).flat();
}

export async function driverOff({ held, messages, db }: ListPage, uid: string) {
  if (!(await askOnce(held, 'driverOff', () => messages.confirm({ message: 'Turn off this driver', ok: 'Ok', cancel: 'No' })))) return;
  await db.update(driverPath(uid), { ondrive: false }).catch(error => tellFailure(messages, 'The driver is still on duty.', error));
}
