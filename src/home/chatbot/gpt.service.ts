/*
 * Turns text into vectors, gets completions and hands questions over to be recorded, all through
 * cloud functions. `embedding` and `createCompletion` share `ask`, which makes a missing answer an
 * error, so their callers have a single failure path. `record` is different: it returns at once
 * and a failure ends in a console warning, so it cannot spoil an answer already received.
 */
import { inject, Injectable } from '@angular/core';
import { CloudFunctions, within } from '#platform';
import type { AnsweredQuestion } from '#records/support';
import { embeddingArrToString } from './vectors';

/**
 * Applied to each request by itself; a chat question makes two in turn, the embedding and then the
 * completion.
 */
const PATIENCE_MS = 70_000;

export interface ChatMessage {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

/** The text AI service, by way of the function `supportAi`, which holds its key. */
@Injectable({ providedIn: 'root' })
export class GptService {
  private readonly functions = inject(CloudFunctions);

  async embedding(input: string): Promise<number[]> {
    // Stored vectors and questions must come from the same model, since similarity between the
    // vectors of different models means nothing.
    const { data } = await this.ask<{ data: { embedding: number[] }[] }>('/v1/embeddings', { input, model: 'text-embedding-ada-002' });
    return data[0].embedding;
  }

  /** For whoever keeps the question base. */
  async embeddingAllData({ question }: { question: { prompt: string }[] }) {
    // The requests start together, yet `Promise.all` keeps the order of `question`. If one fails,
    // nothing is stored.
    const vectors = await Promise.all(question.map(({ prompt }) => this.embedding(prompt)));
    await this.functions.call('storeEmbeddings', { embedding: vectors.map(embeddingArrToString) });
  }

  createCompletion(messages: ChatMessage[]) {
    return this.ask<{ choices: { message: ChatMessage }[] }>('/v1/chat/completions', { model: 'gpt-3.5-turbo', messages });
  }

  /** Without an `answer` the question counts as unanswered. */
  record(prompt: string, answer?: Pick<AnsweredQuestion, 'completion' | 'embedding' | 'similarPrompt'>) {
    // Spreading an `undefined` answer adds no fields, so an unanswered question is sent with just
    // its text and time.
    this.functions
      .call('recordQuestion', { prompt, createdAt: new Date().toString(), ...answer })
      .catch(error => console.warn('The question was not recorded.', error));
  }

  private async ask<Answer>(path: string, request: object): Promise<Answer> {
    const answer = await within(PATIENCE_MS, this.functions.post<Answer>(`/supportAi${path}`, request));
    if (!answer) throw new Error('The text AI gave no answer.');
    return answer;
  }
}
