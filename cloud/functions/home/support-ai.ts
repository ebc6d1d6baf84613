import { invalid, notFound } from '../../errors';
import { requireApprovedShop } from '../access';
import type { CloudFunction } from '../function';

const LONGEST_CONVERSATION = 100_000;

/** Hands the support chat's two requests on to the text AI, whose key no device holds. The caller cannot choose a dearer model. */
export const supportAi: CloudFunction = {
  async post(input, context) {
    const { path, textAi } = context;
    await requireApprovedShop(context);
    if (path === '/v1/embeddings')
      return textAi.ask(path, { input: input.text('input', 5000), model: input.oneOf('model', ['text-embedding-ada-002']) });
    if (path !== '/v1/chat/completions') throw notFound('There is no such request.');

    const { messages } = input.values;
    if (!Array.isArray(messages) || JSON.stringify(messages).length > LONGEST_CONVERSATION)
      throw invalid('The conversation cannot be used.');
    return textAi.ask(path, { model: input.oneOf('model', ['gpt-3.5-turbo']), messages });
  },
};
