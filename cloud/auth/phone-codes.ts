import { randomInt, randomUUID } from 'node:crypto';
import { Tray } from '../outbox';
import { refusal } from './refusal';

const LIFETIME_MS = 10 * 60_000;
const MOST_TRIES = 5;

interface PhoneCode {
  phoneNumber: string;
  code: string;
  /** Names this sending towards the device that asked for it. */
  sessionInfo: string;
  triesLeft: number;
}

/** The sign-in codes that a hosted cloud would send by text message. */
export class PhoneCodes {
  private readonly sent = new Tray<PhoneCode>();

  send(project: string, phoneNumber: string): string {
    const sessionInfo = randomUUID();
    this.sent.add(project, { phoneNumber, code: String(randomInt(1e6)).padStart(6, '0'), sessionInfo, triesLeft: MOST_TRIES });
    return sessionInfo;
  }

  /** The codes that still open a door, oldest first. */
  valid(project: string, now = Date.now()) {
    return this.sent.list(project).filter(({ triesLeft, time }) => triesLeft > 0 && now < time.getTime() + LIFETIME_MS);
  }

  /** Uses the code up and gives the number that it proves. */
  redeem(project: string, sessionInfo: string, code: string, now = Date.now()): string {
    const sent = this.valid(project, now).find(entry => entry.sessionInfo === sessionInfo);
    if (!sent) throw refusal('SESSION_EXPIRED');
    sent.triesLeft--;
    if (sent.code !== code) throw refusal('INVALID_CODE');
    sent.triesLeft = 0;
    return sent.phoneNumber;
  }
}
