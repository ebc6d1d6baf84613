import type { Resources, Trigger } from './function';

/** Runs the triggers of a new document once its commit is over, so that they may write and cannot make it fail. */
export const runTriggers = (triggers: Trigger[], resources: (project: string) => Resources) => (project: string, path: string) => {
  const cut = path.lastIndexOf('/');
  for (const trigger of triggers) {
    if (trigger.collection !== path.slice(0, cut)) continue;
    Promise.resolve()
      .then(() => trigger.created(path.slice(cut + 1), resources(project)))
      .catch((error: unknown) => console.error(`A trigger of ${path} failed.`, error));
  }
};
