/** A vector as it is stored: its components joined by "@". */
export const embeddingArrToString = (vector: readonly number[]) => vector.join('@');

const dot = (a: readonly number[], b: readonly number[]) => a.reduce((sum, component, at) => sum + component * b[at], 0);

/** The place of the stored vector with the highest cosine similarity; 0 when none is above 0. Those that do not fit are passed over. */
export function nearest(question: readonly number[], stored: readonly (string | undefined)[]): number {
  let [best, chosen] = [0, 0];
  for (const [at, text] of stored.entries()) {
    const vector = String(text).split('@').map(Number);
    const similarity =
      vector.length === question.length ? dot(question, vector) / Math.sqrt(dot(question, question) * dot(vector, vector)) : 0;
    if (similarity > best) [best, chosen] = [similarity, at];
  }
  return chosen;
}
