// A path is a plain string that tells the compiler what is stored there. Its builder stands beside the record's type.

/** `list/cafe1/menu/latte`. `document` is never there: it only carries the type. */
export type DocPath<T> = string & { readonly document: T };
/** `list/cafe1/menu` */
export type CollectionPath<T> = string & { readonly documents: T };

type Segment = string | number;

/** No id has a slash. With one from an address, `list/{shopkey}` would lead to any other document, which could pose as a shop. */
const joined = (root: Segment, ids: Segment[]) => [root, ...ids.map(id => String(id).replaceAll('/', '-'))].join('/');

export const docPath = <T>(root: Segment, ...ids: Segment[]) => joined(root, ids) as DocPath<T>;
export const collectionPath = <T>(root: Segment, ...ids: Segment[]) => joined(root, ids) as CollectionPath<T>;
export const docIn = <T>(collection: CollectionPath<T>, id: Segment) => docPath<T>(collection, id);

/** Whether a key that somebody has typed can name a document at all. */
export const isDocumentId = (key: string) => /^[^/\s]{1,200}$/.test(key) && !/^(\.\.?|__.*__)$/.test(key);
