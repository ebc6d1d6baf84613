import type { Input } from '../input';
import type { Tray } from '../outbox';
import type { LocalCloud } from '../server';

/** What one panel of the control page shows and does. How it looks is in `page/panels/`, in a file of the same name. */
export interface Panel {
  /** Answers GET `/control/api/PROJECT/PANEL`. */
  read(cloud: LocalCloud, project: string): unknown;
  /** Each answers POST `/control/api/PROJECT/PANEL/ACTION`. */
  actions?: Record<string, (cloud: LocalCloud, project: string, input: Input) => unknown>;
}

export const trayPanel = <T extends object>(trayOf: (cloud: LocalCloud) => Tray<T>): Panel => ({
  read: (cloud, project) => trayOf(cloud).list(project),
  actions: { clear: (cloud, project) => trayOf(cloud).clear(project) },
});
