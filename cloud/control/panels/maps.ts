import { knownPlaces } from '../../runner/gazetteer';
import type { LocalCloud } from '../../server';
import type { Panel } from '../panel';

const faults = {
  refuse: { target: 'maps', outcome: 'refuse' },
  empty: { target: 'maps', outcome: 'empty' },
  silent: { target: 'maps', delayMs: 60_000 },
  zoneless: { target: 'maps/api/timezone', outcome: 'empty' },
  routeless: { target: 'maps/api/directions', outcome: 'empty' },
} as const;

const switchesOf = (cloud: LocalCloud, project: string) =>
  cloud.switches.list(project).filter(({ activity, target }) => activity === 'function' && target.split('/')[0] === 'maps');

function mend(cloud: LocalCloud, project: string) {
  for (const { id } of switchesOf(cloud, project)) cloud.switches.remove(id);
}

/** The addresses that the stand-in for the maps service knows, and the ways in which it can fail. */
export const maps: Panel = {
  read: (cloud, project) => ({ places: knownPlaces, failing: switchesOf(cloud, project).length > 0 }),
  actions: {
    fail(cloud, project, input) {
      const fault = faults[input.oneOf('fault', ['refuse', 'empty', 'silent', 'zoneless', 'routeless'])];
      mend(cloud, project);
      cloud.switches.add({ project, activity: 'function', ...fault });
    },
    mend,
  },
};
