// The device that shows or prints a code.
import { environment, keepWatching, serverTime } from '#platform';
import { docIn, toDate } from '#records';
import { type AttendanceCode, attendanceCodesPath, CODE_SECONDS } from '#records/roster';
import { tellFailure } from '#ui';
import type { RosterPage } from '../roster.page';

const PAUSE_MS = 3000;

export interface CurrentCode {
  code: string;
  /** The address that the QR image holds. */
  value: string;
  data: AttendanceCode;
}

const addressOf = (code: string) => `${environment.appWebOrigin}/roster/${code}`;

export function watchingCode(page: RosterPage) {
  page.held.release('codes', 'expiry', 'server clock');
  page.current = undefined;
  if (!page.viewer.generates) return;
  const collection = attendanceCodesPath(page.shopkey);
  page.held.open('codes', () =>
    keepWatching(
      page.db,
      { collection },
      {
        next: ({ docs }) => {
          const doc = docs.find(({ id }) => id === page.generated?.code) ?? docs.at(0);
          page.current = doc && { code: doc.id, value: addressOf(doc.id), data: doc.data };
          page.autoExpiredCheck();
        },
      },
    ),
  );
  page.held.latest('server clock', page.serverTime.getServerTime()).then(
    time => {
      page.serverAhead = +time - Date.now();
      page.autoExpiredCheck();
    },
    error => console.warn("Codes go by this device's clock.", error),
  );
}

/** Ends the current code when its time is up, by the server's clock. */
export function autoExpiredCheck(page: RosterPage) {
  const { current, db, held } = page;
  held.release('expiry');
  if (!current || current.data.expired) return;
  // Somebody else's code is left alone until the server's time is known.
  if (page.serverAhead === undefined && !page.showQRcode_thisDevice) return;
  const age = Date.now() + (page.serverAhead ?? 0) - +toDate(current.data.createdDate);
  const path = docIn(attendanceCodesPath(page.shopkey), current.code);
  held.after('expiry', Math.max(page.timelimit * 1000 - age, 1000), () => {
    // It may have been scanned or replaced this very moment.
    db.update(path, { expired: true, expiredDate: serverTime() }).catch(error => console.warn('The code was not ended.', error));
  });
}

export async function createQRcode(page: RosterPage, printed: boolean) {
  const { db, held, messages, shopkey, gv } = page;
  if (held.has('generating')) return void messages.toast('Please try again in few seconds');
  held.after('generating', PAUSE_MS, () => undefined);

  const collection = attendanceCodesPath(shopkey);
  const [old, code] = [page.current?.code, db.newId()];
  const createdBy = { uid: page.viewer.uid, name: gv.user?.name ?? '', role: gv.user?.shopowner ?? null };
  const unused = { updatedDate: null, expiredDate: null, expired: null, scannedBy: [] };
  page.generated = { code, shopkey, timelimit: CODE_SECONDS[printed ? 'printed' : 'shown'] };
  try {
    // Not a queued write: a code that the server does not have must not be shown.
    await db.transaction(async transaction => {
      if (old) transaction.delete(docIn(collection, old));
      transaction.set(docIn(collection, code), { createdBy, createdDate: serverTime(), shopkey, ...unused });
    });
  } catch (error) {
    return tellFailure(messages, 'No code was made.', error);
  }
  page.afterValidating = '';
  if (printed) void page.printRoster(addressOf(code));
}

/** Withdraws the code that this device has made, and no other. */
export async function terminateCode(page: RosterPage) {
  const { generated } = page;
  page.generated = undefined;
  if (!generated) return;
  const path = docIn(attendanceCodesPath(generated.shopkey), generated.code);
  await page.db.delete(path).catch(error => console.warn('The code runs out by itself.', error));
}
