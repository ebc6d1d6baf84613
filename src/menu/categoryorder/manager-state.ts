import type { Shop, GroupCategory } from '#records';
import type { Notice } from '#ui';
import type { ShownMenu } from './edits';
import type { CategoryEntry } from './entries';
import type { LimitRow } from './limits/limit-rows';
import { ManagerInputs } from './manager-inputs';
import type { KeyedLink } from './table-qr';

export type Segment = 'ordering' | 'name' | 'visible' | 'adjustable' | 'limittime' | 'alert' | 'happyhour';

/** What the category manager edits and shows. */
export abstract class ManagerState extends ManagerInputs {
  segment: Segment = 'ordering';

  entries: CategoryEntry[] = [];
  /** Stored categories that the opener left out. They are not shown, but follow when a group or a limit is renamed or removed. */
  unlisted: CategoryEntry[] = [];
  namingBlocked = false;
  orderingBlocked = false;

  groups: GroupCategory[] = [];
  selectedGroup?: GroupCategory;
  /** The groups of the "Plate Item" row. */
  readonly plateRow = { groupCate: [] as GroupCategory[] };
  /** Switches that were set by hand; a late answer of the database does not set them back. */
  readonly touched = new Set<'groupfunc' | 'groupfunc_client'>();
  buffetToast?: Notice;

  limits: LimitRow[] = [];
  happyHours?: LimitRow[];

  individualQRcategory = false;
  qrLinks?: KeyedLink[];

  /** The shop's document as it was last read. */
  shop?: Shop;
  shopAtOpening?: Shop;
  /** What was shown at the opening, or was stored from here since. What still equals it was not edited. */
  unedited?: ShownMenu;
  /** Settles when the first read has ended, well or badly. */
  loaded: Promise<void> = Promise.resolve();
  loading = true;
  saving = false;
  /** Whose picture is on its way to the database, or out of it. */
  uploading?: 'group' | 'alert';

  get everyEntry() {
    return [...this.entries, ...this.unlisted];
  }

  /** Only one write of the category list runs at a time. */
  get busy() {
    return this.saving || !!this.uploading;
  }

  /** Equal texts mean that nothing was edited in between. */
  get fingerprint() {
    const entries = this.entries.map(entry => ({ ...entry, alertOpened: undefined, hasIndividualCategory: undefined }));
    return JSON.stringify([entries, this.groups, this.plateRow, this.limits, this.groupfunc, this.groupfunc_client]);
  }
  fingerprintAtStart = '';
}
