import { inject } from '@angular/core';
import { AuthDataService } from '#app';
import { Database, type Held, keepWatching } from '#platform';
import { watchNearby } from '#platform/maps';
import { type Coordinates, driverPath, type DriverRecord, driversPath, type Query, toDate, userPath } from '#records';
import { askOnce, Messages, tellFailure } from '#ui';

const DRIVER_KM = 6;
/** A phone that has gone dead still says that its driver is on duty. */
const SILENT_MS = 10 * 60_000;

const isHeardOf = ({ lastupdate }: DriverRecord) => Date.now() - (toDate(lastupdate ?? null)?.getTime() ?? Infinity) < SILENT_MS;

const onDuty: Query<DriverRecord> = { collection: driversPath, where: [['ondrive', '==', true]] };

/** The drivers on duty. Only administrators see who they are. */
export class Drivers {
  private readonly db = inject(Database);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);

  activeDrivers: { name: string; uid: string }[] = [];
  /** A driver is on duty near the search point; unset until that is known. */
  deliveryAvailableArea?: boolean;

  constructor(private readonly held: Held) {}

  followDrivers(centre: Coordinates) {
    this.deliveryAvailableArea = undefined;
    this.held.open('nearDrivers', () =>
      watchNearby(
        this.db,
        onDuty,
        { field: 'position', centre, radiusKm: DRIVER_KM },
        {
          next: found => (this.deliveryAvailableArea = found.some(({ data }) => isHeardOf(data))),
          failed: () => (this.deliveryAvailableArea ??= false),
        },
      ),
    );
    void this.followNames();
  }

  async driverOff(uid: string) {
    const { held, messages } = this;
    if (!(await askOnce(held, 'driverOff', () => messages.confirm({ message: 'Turn off this driver', ok: 'Ok', cancel: 'No' })))) return;
    await this.db.update(driverPath(uid), { ondrive: false }).catch(error => tellFailure(messages, 'The driver is still on duty.', error));
  }

  /** After a reload, the page is there before the session. */
  private async followNames() {
    const user = await this.held.latest('session', this.authdata.knownUser());
    if (!user?.admin) return;
    this.held.open('allDrivers', () => keepWatching(this.db, onDuty, { next: ({ docs }) => void this.nameDrivers(docs) }));
  }

  /** Drivers report their position all the time, so a name is read only once. */
  private async nameDrivers(drivers: { id: string }[]) {
    const named = async (uid: string) => {
      const known = this.activeDrivers.find(driver => driver.uid === uid);
      const name = known?.name ?? (await this.db.get(userPath(uid)).catch(() => undefined))?.name;
      return name == null ? [] : [{ name, uid }];
    };
    this.activeDrivers = (await this.held.latest('driverNames', Promise.all(drivers.map(({ id }) => named(id))))).flat();
  }
}
