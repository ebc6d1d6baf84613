import { denied } from '../../errors';
import { requireSignIn, uidOf } from '../access';
import type { CloudFunction } from '../function';
import { FROM_ONE_SENDER } from './send-noti';
import { deviceToken } from './topics';

/** Rings one of the caller's own devices, with the sound of a new order ("main") or with the system's. */
export const notiSoundCheck: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const token = deviceToken(input);
    const sound = input.optionalText('sound', 40) === 'main' ? 'rush' : 'default';
    await context.limits.spend(`push/check/${context.sender}`, FROM_ONE_SENDER);
    const message = { title: 'Sound check', body: 'This is how a notification sounds.', sound, data: { type: 'soundcheck' } };
    if (!(await context.push.sendToOwnDevice(uidOf(context)!, token, message)))
      throw denied('This device is not registered for your notifications.');
    return { sent: true };
  },
};
