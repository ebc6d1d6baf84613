import { notFound } from './errors';
import { checkProjectId } from './firestore/names';

/** Gives the id back if the cloud serves that project, and throws if not. */
export type CheckProject = (id: string | null) => string;

/** Without a list, a project begins to exist when it is first named. */
export const serving =
  (projects?: readonly string[]): CheckProject =>
  id => {
    const project = checkProjectId(id);
    if (projects && !projects.includes(project)) throw notFound('There is no such project.');
    return project;
  };
