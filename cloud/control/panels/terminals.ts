import { terminalKeys } from '../../runner/terminals';
import type { Panel } from '../panel';

/** What the tills are asking of the platform's card terminals, and the customer's part in it. */
export const terminals: Panel = {
  read: (cloud, project) => cloud.terminals.waiting(project),
  actions: {
    press: (cloud, project, input) =>
      cloud.terminals.press(project, input.number('id', 1, Infinity), input.oneOf('key', terminalKeys), input.optionalText('reason', 100)),
  },
};
