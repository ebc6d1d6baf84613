/*
 * Lets the control page list, add and remove the switches, checking each input before an entry
 * reaches `cloud.switches`.
 */
import { invalid } from '../../errors';
import type { Panel } from '../panel';

export const switches: Panel = {
  read: (cloud, project) => cloud.switches.list(project),
  actions: {
    add(cloud, project, input) {
      const activity = input.oneOf('activity', ['read', 'write', 'function', 'file', 'mail']);
      const outcomes = activity === 'function' ? (['refuse', 'cut', 'empty', 'decline'] as const) : (['refuse'] as const);
      // `covers` splits targets at slashes, so "/order/" would never match "order/7"; trimmed to
      // "order", it covers all below that path.
      const entry = {
        project,
        activity,
        target: (input.optionalText('target') ?? '').trim().replace(/^\/|\/$/g, ''),
        outcome: input.has('outcome') ? input.oneOf('outcome', outcomes) : undefined,
        delayMs: input.has('delayMs') ? input.number('delayMs', 0, 600_000) : undefined,
        times: input.has('times') ? input.number('times', 1, 1e6) : undefined,
      };
      // A delay of 0 counts as none, so 0 without an outcome is refused too.
      if (!entry.outcome && !entry.delayMs) throw invalid('A switch needs a delay or an outcome.');
      return { id: cloud.switches.add(entry) };
    },
    remove: (cloud, _project, input) => cloud.switches.remove(input.number('id', 1, Number.MAX_SAFE_INTEGER)),
    clear: (cloud, project) => cloud.switches.clear(project),
  },
};
