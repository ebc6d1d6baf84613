/*
 * Sends a test notification to the device whose token comes with the request. `sendToOwnDevice`
 * gets the caller's uid too, and a falsy answer from it becomes a denial.
 */
import { denied } from '../../errors';
import { requireSignIn, uidOf } from '../access';
import { deviceToken } from '../app/topics';
import type { CloudFunction } from '../function';

/**
 * The keys are what a device may ask for, the values what the message carries: `main` sends
 * `rush`.
 */
const SOUNDS = { main: 'rush', default: 'default' };

/** Rings one of the caller's own devices, so that its volume can be set. */
export const notiSoundCheck: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const token = deviceToken(input, 'fcmToken');
    const sound = SOUNDS[input.oneOf('sound', ['main', 'default'])];
    const message = { title: 'Notification sound check', body: 'This is how this device rings.', sound, data: { type: 'soundcheck' } };
    if (!(await context.push.sendToOwnDevice(uidOf(context) ?? '', token, message))) throw denied('This device is not yours.');
    return { sent: true };
  },
};
