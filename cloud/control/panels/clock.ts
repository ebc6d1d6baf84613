import type { Panel } from '../panel';

/** The time as the functions see it, and the jobs that go by it. */
export const clock: Panel = {
  read: ({ runner }, project) => ({
    minute: new Date(runner.now(project).setSeconds(0, 0)),
    leadMinutes: Math.round(runner.lead(project) / 60_000),
    jobs: Object.entries(runner.backend.jobs).map(([name, { schedule }]) => ({ name, ...schedule })),
  }),
  actions: {
    advance: ({ runner }, project, input) => runner.advance(project, input.number('minutes', 1, 1e6) * 60_000),
    reset: ({ runner }, project) => runner.advance(project, -runner.lead(project)),
  },
};
