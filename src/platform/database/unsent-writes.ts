import { getAuth } from 'firebase/auth';
import type { Firestore } from 'firebase/firestore';

const answerTo = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Looks into the SDK's lasting cache for writes of the person who is signed in now. The SDK itself does not tell whose they are. */
export async function hasOwnUnsentWrites({ app }: Firestore): Promise<boolean> {
  const uid = getAuth(app).currentUser?.uid ?? '';
  const opening = indexedDB.open(`firestore/${app.name}/${app.options.projectId}/main`);
  // Where the SDK could make no cache, this would leave an empty one, which it could never use again.
  opening.onupgradeneeded = () => opening.transaction?.abort();
  const cache = await answerTo(opening);
  try {
    const writes = cache.transaction('mutations').objectStore('mutations').index('userMutationsIndex');
    return (await answerTo(writes.count(IDBKeyRange.bound([uid, 0], [uid, Infinity])))) > 0;
  } finally {
    cache.close();
  }
}
