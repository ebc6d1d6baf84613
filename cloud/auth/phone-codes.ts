import { randomInt, randomUUID } from 'node:crypto';
import { type Disk, withoutWaiting } from '../disk';
import { refusal } from './refusal';

const LIFETIME_MS = 10 * 60_000;
const MOST_TRIES = 5;
const MOST_SHOWN = 500;

interface PhoneCode {
  phoneNumber: string;
  code: string;
  /** Names this sending towards the device that asked for it. */
  sessionInfo: string;
  /** Milliseconds. */
  time: number;
}

/** The sign-in codes. On disk, so that no number of new ones pushes a valid one out. */
export class PhoneCodes {
  constructor(private readonly disk: Disk) {
    disk.exec(`
      CREATE TABLE IF NOT EXISTS phone_code (sessionInfo TEXT PRIMARY KEY, project TEXT, phoneNumber TEXT, code TEXT, triesLeft INTEGER, time INTEGER);
      CREATE INDEX IF NOT EXISTS phone_code_time ON phone_code (time)`);
  }

  make(project: string, phoneNumber: string, now = Date.now()): Pick<PhoneCode, 'sessionInfo' | 'code'> {
    const sessionInfo = randomUUID();
    const code = String(randomInt(1e6)).padStart(6, '0');
    withoutWaiting(this.disk, () => {
      this.disk.prepare('DELETE FROM phone_code WHERE time <= ?').run([now - LIFETIME_MS]);
      this.disk.prepare('INSERT INTO phone_code VALUES (?, ?, ?, ?, ?, ?)').run([sessionInfo, project, phoneNumber, code, MOST_TRIES, now]);
    });
    return { sessionInfo, code };
  }

  /** The latest codes that still open a door, oldest first. */
  valid(project: string, now = Date.now()) {
    return this.disk
      .prepare(
        `SELECT phoneNumber, code, sessionInfo, time FROM phone_code
          WHERE project = ? AND triesLeft > 0 AND time > ? ORDER BY time DESC, rowid DESC LIMIT ${MOST_SHOWN}`,
      )
      .all([project, now - LIFETIME_MS])
      .reverse() as PhoneCode[];
  }

  /** Uses the code up and gives the number that it proves; nothing for a wrong one. */
  redeem(project: string, sessionInfo: string, code: string, now = Date.now()): string | undefined {
    const sent = this.disk
      .prepare(
        `UPDATE phone_code SET triesLeft = CASE code WHEN ? THEN 0 ELSE triesLeft - 1 END
          WHERE sessionInfo = ? AND project = ? AND triesLeft > 0 AND time > ? RETURNING phoneNumber, code`,
      )
      .get([code, sessionInfo, project, now - LIFETIME_MS]) as Pick<PhoneCode, 'phoneNumber' | 'code'> | undefined;
    if (!sent) throw refusal('SESSION_EXPIRED');
    return sent.code === code ? sent.phoneNumber : undefined;
  }
}
