import { clearButton, clock, code, element, empty, quiet, table, tag } from '../elements.js';

export const title = 'Pushes';
export const about = 'Notices sent to a topic. Open the app with ?shell=android to be a device that gets them.';
export const tools = clearButton;

const reach = devices => (devices ? tag(devices === 1 ? '1 device' : `${devices} devices`, 'good') : tag('Nobody'));

export const show = pushes =>
  pushes.length
    ? table(pushes.toReversed(), {
        Time: push => clock(push.time),
        Notice: push => [element('b', {}, push.title), quiet(push.body)],
        Topic: push => code(push.topic),
        Type: push => push.data.type,
        Sound: push => push.sound,
        Reached: push => reach(push.devices),
      })
    : empty('No notice has been pushed yet.');
