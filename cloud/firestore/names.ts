import { invalid } from '../errors';
import { isId } from '../input';

interface DatabaseName {
  project: string;
  /** What stands before every document's path: `projects/P/databases/(default)/documents`. */
  root: string;
}

/** A project has one database. In an empty one beside it anybody could be any shop, and triggers would act on that in the real one. */
export function parseDatabase(input: unknown): DatabaseName {
  const parts = typeof input === 'string' && /^projects\/([\w.:-]{1,100})\/databases\/\(default\)$/.exec(input);
  if (!parts) throw invalid('A database is named projects/PROJECT/databases/(default).');
  return { project: parts[1], root: `${parts[0]}/documents` };
}

export const checkProjectId = (id: string | null) => parseDatabase(`projects/${id ?? ''}/databases/(default)`).project;

export function parseCollectionId(input: unknown): string {
  if (typeof input !== 'string' || !isId(input)) throw invalid('The name of the collection is not valid.');
  return input;
}

/** The path, such as `list/cafe1`, of a document of this database. */
export function parseDocumentName(root: string, input: unknown): string {
  if (typeof input !== 'string' || input.length > 6144 || !input.startsWith(`${root}/`))
    throw invalid(`A document's name begins with ${root}/.`);
  const path = input.slice(root.length + 1);
  const segments = path.split('/');
  if (segments.length % 2 || segments.length > 200 || !segments.every(isId)) throw invalid(`"${path}" is not the path of a document.`);
  return path;
}

export const collectionOf = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')));
export const lastSegment = (path: string) => path.slice(path.lastIndexOf('/') + 1);
