// Nobody is signed in to the support project, so its rules cannot tell staff from strangers, and devices write nothing there.
import { docIn } from '#records';
import { answeredPath, embeddingsPath, unansweredPath } from '#records/support';
import { denied, invalid } from '../../errors';
import { actsForPlatform, profileOf, requireApprovedShop, uidOf } from '../access';
import type { CloudFunction } from '../function';

/** Into `history` with its answer, and without one into `log`. Always in the caller's own name. */
export const recordQuestion: CloudFunction = {
  async call(input, context) {
    await requireApprovedShop(context);
    const { name = null, shopkey = null, email = null } = (await profileOf(context)) ?? {};
    const uid = uidOf(context) ?? null;
    const asked = { prompt: input.text('prompt', 5000), createdAt: input.text('createdAt', 200), name, shopkey, email, uid };
    const support = context.supportDocuments();
    if (!input.has('completion')) return support.set(docIn(unansweredPath, support.newId()), asked);
    return support.set(docIn(answeredPath, support.newId()), {
      ...asked,
      completion: input.text('completion', 20_000),
      embedding: input.text('embedding', 50_000),
      similarPrompt: input.optionalText('similarPrompt', 5000) ?? null,
    });
  },
};

export const storeEmbeddings: CloudFunction = {
  async call({ values: { embedding } }, context) {
    if (!(await actsForPlatform(context))) throw denied("This is for the platform's staff.");
    if (!Array.isArray(embedding)) throw invalid('"embedding" must be a list.');
    await context.supportDocuments().merge(embeddingsPath, { embedding: embedding.map(String) });
  },
};
