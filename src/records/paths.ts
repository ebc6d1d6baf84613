// A path is a plain string that tells the compiler what is stored there. Its builder stands beside the record's type.

/** `list/cafe1/menu/latte`. `document` is never there: it only carries the type. */
export type DocPath<T> = string & { readonly document: T };
/** `list/cafe1/menu` */
export type CollectionPath<T> = string & { readonly documents: T };

type Segment = string | number;

export const docPath = <T>(...segments: Segment[]) => segments.join('/') as DocPath<T>;
export const collectionPath = <T>(...segments: Segment[]) => segments.join('/') as CollectionPath<T>;
export const docIn = <T>(collection: CollectionPath<T>, id: Segment) => docPath<T>(collection, id);

/** Whether a key that somebody has typed can name a document at all. */
export const isDocumentId = (key: string) => /^[^/\s]{1,200}$/.test(key) && !/^(\.\.?|__.*__)$/.test(key);
