import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

// The synchronous form would hold up every live query for tens of milliseconds.
const derive = promisify<string, string, number, Buffer>(scrypt);

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${(await derive(password, salt, 32)).toString('hex')}`;
}

/** Takes as long without a hash as with one, so that the time does not tell who has an account. */
export async function passwordMatches(password: string, hash = ':'): Promise<boolean> {
  const [salt, expected] = hash.split(':');
  const derived = await derive(password, salt, 32);
  return !!expected && timingSafeEqual(derived, Buffer.from(expected, 'hex'));
}
