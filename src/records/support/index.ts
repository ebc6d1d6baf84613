// What is kept of the support chat, in the support project.
import { collectionPath, docPath } from '../paths';

/** `log/{id}`: a question that found no answer. */
interface AskedQuestion extends Record<'name' | 'shopkey' | 'email' | 'uid', string | null> {
  prompt: string;
  /** The device's time as its long text. */
  createdAt: string;
}

/** `history/{id}` */
export interface AnsweredQuestion extends AskedQuestion {
  completion: string;
  embedding: string;
  /** The stored question that served as the example. */
  similarPrompt: string | null;
}

export const unansweredPath = collectionPath<AskedQuestion>('log');
export const answeredPath = collectionPath<AnsweredQuestion>('history');
export const embeddingsPath = docPath<{ embedding: string[] }>('gpt/embedding');
