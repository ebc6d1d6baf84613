/*
 * Checks the choice of the nearest vector, the chat from question to record, and the refusal of
 * somebody without access. The chat cases go through `openChat`, which stores two questions whose
 * vectors come from the same service that later embeds the visitor's question. Records are written
 * without the chat waiting for them, so they are polled for.
 */
import { expect, it } from 'vitest';
import { CloudFunctions } from '#platform';
import { deviceOn, projectWith, shop, user } from '#testing';
import { ChatbotComponent } from './chatbot.component';
import { GptService } from './gpt.service';
import { nearest } from './vectors';

// Traced against [1, 0]: "5@1" scores 5/√26, about 0.98, and beats "1@1" with about 0.71. "1@0"
// and "2@0" both score 1, and only a strictly higher score replaces the earlier one. Scores of -1
// and 0 never exceed the starting 0, so place 0 remains. Three components or a missing text do not
// match the length of two and are passed over.
it.each([
  ['the most similar', ['0@1', '5@1', '1@1'], 1],
  ['the earlier of two', ['0@1', '1@0', '2@0'], 1],
  ['the first when none is similar', ['-1@0', '0@1'], 0],
  ['none that does not fit', ['0@1', '1@0@0', undefined, '1@1'], 3],
])('chooses %s', (_, stored, chosen) => expect(nearest([1, 0], stored)).toBe(chosen));

async function openChat() {
  const project = await projectWith({ 'user/ann': user({ shopkey: 'cafe1' }), 'list/cafe1': shop({ uid: 'ann' }) });
  const device = await deviceOn(project, { uid: 'ann', session: true });
  for (const prompt of ['How do I add a menu item?', 'How do I connect a printer?']) {
    const embedding = (await device.get(GptService).embedding(prompt)).join('@');
    // The length is read before the push, so the menu question gets "See 0." and the printer
    // question "See 1.".
    device.gv.qnaList.push({ prompt, embedding, completion: `See ${device.gv.qnaList.length}.` });
  }
  device.gv.loggingKeyword = 'I do not know';
  const chat = device.make(ChatbotComponent);
  // Puts the opening entry into the list; without it the chat would count as loading and ignore
  // each question.
  chat.ngOnInit();
  // Records are read from a separate project, whose id is that of the shop's project with
  // "-support" added.
  const recorded = (collection: string) => project.cloud.firestore.project(`${project.id}-support`).list({ collection });
  return { project, chat, recorded };
}

it('adds the contact note to a repeated answer but not to its record, and logs a question without an answer', async () => {
  const { chat, recorded } = await openChat();
  // Asked one after another, since a question sent while another is pending is dropped.
  for (const question of ['Printer?', 'Printer?', 'Weather?']) await chat.sendPromptFromFAQ(question);
  expect(chat.gv.chatList).toEqual([
    '',
    'Printer?',
    'See 1.',
    'Printer?',
    expect.stringMatching(/^See 1\.\n.+/),
    'Weather?',
    'Sorry, I do not know.',
  ]);
  const answered = { data: { completion: 'See 1.', similarPrompt: 'How do I connect a printer?', uid: 'ann' } };
  // Both records carry the plain "See 1.", although the second reply on screen had the note below
  // it.
  await expect.poll(() => recorded('history')).toMatchObject([answered, answered]);
  // The reply contains the logging keyword, so it is sent without an answer and ends up in `log`
  // instead of `history`.
  await expect.poll(() => recorded('log')).toMatchObject([{ data: { prompt: 'Weather?' } }]);
});

it('suggests two questions, also when they arrive after it was opened', async () => {
  const { chat } = await openChat();
  chat.gv.faqList = ['Menu?', 'Printer?', 'Tables?'];
  chat.ngDoCheck();
  // Which two remain is random, so just their number can be checked.
  expect(chat.gv.faqList).toHaveLength(2);
});

it('locks the input after a failure until a new chat begins', async () => {
  const { project, chat } = await openChat();
  project.refuse('function', 'supportAi');
  await chat.sendPromptFromFAQ('Printer?');
  // `showLoading` is false although the question failed, because the error text counts as its
  // reply.
  expect([chat.gv.chatList.at(-1), chat.inputEnable, chat.showLoading]).toEqual(['Prompt error, Please push new chat button', true, false]);
  chat.newChat();
  expect([chat.gv.chatList, chat.inputEnable]).toEqual([[''], false]);
});

it('spends the key for no stranger, and keeps no record of his', async () => {
  const project = await projectWith({ 'user/eve': user({ shopkey: 'new' }), 'list/new': shop({ uid: 'eve', status: 0 }) });
  const device = await deviceOn(project, { uid: 'eve' });
  // The embedding is the first request of a question, so a refusal here stops it before any
  // completion is asked for.
  await expect(device.get(GptService).embedding('Hello')).rejects.toMatchObject({ status: 403 });
  for (const name of ['recordQuestion', 'storeEmbeddings']) {
    const calling = device.get(CloudFunctions).call(name, { prompt: 'Hello', createdAt: 'Today', embedding: [] });
    await expect(calling).rejects.toMatchObject({ code: 'functions/permission-denied' });
  }
});
