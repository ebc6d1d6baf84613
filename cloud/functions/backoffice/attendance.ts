// Wages hang on these times, so a member's device writes none of them: it hands in a code, and the server's clock counts.
import { dateAfter, dateIn, docIn, docPath, momentOf, type Shop, type Stamp, toDate, userPath, withZone } from '#records';
import {
  attendanceCodesPath,
  CODE_SECONDS,
  type CodeUser,
  dayIn,
  dayRecordId,
  rosterPath,
  rosterRecordPath,
  type ScanAnswer,
  scanStep,
  type WorkDay,
} from '#records/roster';
import { denied, notFound } from '../../errors';
import { requireSignIn, uidOf } from '../access';
import { Team } from '../admin/members/team';
import type { Transaction } from '../documents';
import type { CloudFunction, Context } from '../function';

/** A member's latest accepted scan. It answers a repeated request, and is what a question about a finish refers to. */
interface LastScan {
  scanId: string;
  at: Stamp;
  answer: ScanAnswer;
  /** The record that the member was asked about. */
  asked?: string;
}
const lastScanPath = (shopkey: string, uid: string) => docPath<LastScan>('server', 'attendance', shopkey, uid);

function signedInUid(context: Context): string {
  requireSignIn(context);
  const uid = uidOf(context);
  if (!uid) throw denied('This is for members of the shop.');
  return uid;
}

/** Uses up a code and records the start or finish of work: both, or neither. */
export const scanAttendance: CloudFunction = {
  call(input, context) {
    const uid = signedInUid(context);
    const [shopkey, scanId] = [input.id('shopkey'), input.id('scanId')];
    const codePath = docIn(attendanceCodesPath(shopkey), input.id('code'));
    const { documents, now } = context;

    return documents.transaction(async (transaction): Promise<ScanAnswer> => {
      const team = await Team.read(transaction, shopkey, context);
      if (!team.roleOf(uid) && !team.caller.platform) throw denied('This is for members of the shop.');
      const [last, code, user] = await Promise.all([
        transaction.get(lastScanPath(shopkey, uid)),
        transaction.get(codePath),
        transaction.get(userPath(uid)),
      ]);
      if (last?.scanId === scanId) return last.answer;
      if (!code) return { outcome: 'unknown' };
      if (code.expired) return { outcome: 'used', by: code.scannedBy?.[0]?.name };

      const printedHere = code.createdBy.uid === uid && input.flag('printedHere');
      if (+now - +toDate(code.createdDate) >= 1000 * CODE_SECONDS[printedHere ? 'printed' : 'shown']) {
        transaction.update(codePath, { expired: true, expiredDate: now });
        return { outcome: 'late' };
      }

      const member = { uid, name: user?.name ?? '', role: team.roleOf(uid) ?? null };
      // A zone of the member's choosing would make yesterday today, and let this scan stretch yesterday's hours.
      const zone = input.optionalText('zone', 100);
      const clock = withZone(team.shop, zone?.startsWith('Australia/') ? zone : undefined);
      const written = await writeAttend(transaction, { shopkey, member, clock, now, spareId: documents.newId() });
      const refused = written.answer.outcome === 'nothing' && { refused: true as const };
      transaction.update(codePath, { expired: true, expiredDate: now, scannedBy: [member], ...refused });
      transaction.set(lastScanPath(shopkey, uid), { scanId, at: now, ...written });
      return written.answer;
    });
  },
};

/** Records of one member. A roster that somebody has filled up is not read whole. */
const MOST_IN_THREE_DAYS = 20;

interface Scan {
  shopkey: string;
  member: CodeUser;
  clock: Pick<Shop, 'timeZoneId' | 'resettime'>;
  now: Date;
  spareId: string;
}

async function writeAttend(transaction: Transaction, scan: Scan): Promise<Pick<LastScan, 'answer' | 'asked'>> {
  const { shopkey, member, clock, now } = scan;
  const today = dateIn(clock, now);
  const midnight = (days: number) => momentOf(clock, `${dateAfter(today, days)}T00:00`);
  const stored = await transaction.list({
    collection: rosterPath(shopkey),
    where: [
      ['uid', '==', member.uid],
      ['rosterStart', '>=', midnight(-1)],
      ['rosterStart', '<', midnight(2)],
    ],
    orderBy: [['rosterStart', 'desc']],
    limit: MOST_IN_THREE_DAYS,
  });
  const days = stored.map(({ id, data }) => ({ ...data, id, day: dayIn(clock, toDate(data.rosterStart)) }));
  const next = scanStep(days, now, clock);

  switch (next.step) {
    case 'add':
      return { answer: await addRoster(transaction, scan, today) };
    case 'start':
    case 'finish':
      return { answer: updateRoster(transaction, scan, next.record) };
    case 'overwrite':
      return { answer: { outcome: 'overwrite', finishedAt: Number(toDate(next.record.finishedDate)) }, asked: next.record.id };
    case 'unfinished':
      return { answer: { outcome: 'unfinished' }, asked: next.record.id };
    case 'nothing':
      return { answer: { outcome: 'nothing' } };
  }
}

async function addRoster(transaction: Transaction, { shopkey, member, now, spareId }: Scan, today: string): Promise<ScanAnswer> {
  const usual = rosterRecordPath(shopkey, dayRecordId(member.uid, today));
  const path = (await transaction.get(usual)) ? rosterRecordPath(shopkey, spareId) : usual;
  transaction.set(path, { qrScanned: true, rosterStart: now, attendedDate: now, ...member });
  return { outcome: 'started' };
}

function updateRoster(transaction: Transaction, { shopkey, now }: Scan, { id, attendedDate }: WorkDay): ScanAnswer {
  transaction.update(rosterRecordPath(shopkey, id), attendedDate ? { finishedDate: now } : { qrScanned: true, attendedDate: now });
  return { outcome: attendedDate ? 'finished' : 'started' };
}

/** The member agrees to the finish that a scan has asked about. It is the time of that scan, however late the answer comes. */
export const confirmFinish: CloudFunction = {
  call(input, context) {
    const shopkey = input.id('shopkey');
    const path = lastScanPath(shopkey, signedInUid(context));
    return context.documents.transaction(async transaction => {
      const scan = await transaction.get(path);
      if (scan?.scanId !== input.id('scanId')) throw notFound('Please scan a new code.');
      if (!scan.asked) return null;
      const record = await transaction.get(rosterRecordPath(shopkey, scan.asked));
      const finishThen = scan.answer.outcome === 'overwrite' ? scan.answer.finishedAt : undefined;
      // An answer that was kept back must not undo a manager's correction.
      if (!record?.attendedDate || toDate(record.finishedDate)?.getTime() !== finishThen)
        throw notFound('Your hours were changed meanwhile.');
      transaction.update(rosterRecordPath(shopkey, scan.asked), { finishedDate: scan.at });
      transaction.set(path, { scanId: scan.scanId, at: scan.at, answer: { outcome: 'finished' } });
      return null;
    });
  },
};
