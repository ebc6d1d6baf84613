/*
 * Fills the home screen's data in steps: the chain of shops, the order history, the support chat,
 * then the news posts. The first step is awaited and the rest follow in order. The support chat
 * writes to a project of its own and needs nothing from the other steps, so it can also be seeded
 * alone.
 */
import { DAY_MS, type NewsPost } from '#records';
import { wordVector } from '../runner/text-ai';
import { seedChain } from './home-chain';
import { seedHistory } from './home-history';
import type { Seeding } from './seeding';

/**
 * The order of the keys sets the dates: each post is a week older than the one before, so `cards`
 * is dated now, `holidays` 7 days ago and `welcome` 14.
 */
const news: Record<string, NewsPost> = {
  cards: {
    subtitle: 'New',
    title: 'Pay by card as you order',
    content: 'Pay in the app and walk straight to the counter when your order is ready.',
    posttarget: { personal: true },
    displayathome: true,
  },
  holidays: {
    subtitle: 'Public holidays',
    title: 'Check your opening hours',
    content: 'Customers see the hours under Shop Info.\nA surcharge for the day is set in the settings.',
    posttarget: { business: true, driver: true },
    displayathome: true,
  },
  welcome: {
    subtitle: 'Hello',
    title: 'Welcome to Servora',
    content: 'Order ahead, order at the table, or have it delivered.',
    posttarget: { personal: true, business: true, driver: true },
    displayathome: false,
  },
};

/** What the home screen shows to each role. It keeps out of the other shops, whose boards start empty. */
export async function seedHome(seeding: Seeding) {
  // Must finish first, because the history updates the noodle shop's document with a rating, and
  // this step is what sets that document.
  await seedChain(seeding);
  seedHistory(seeding);
  seedSupportChat(seeding);
  Object.entries(news).forEach(([id, post], age) =>
    seeding.documents.set(`news/${id}`, { ...post, postdate: new Date(Date.now() - age * 7 * DAY_MS) }),
  );
}

const ANSWERS = {
  'How do I add a menu item?': 'Open your menu from the business home page, tap the plus button, and enter a name and a price.',
  'How do I connect a printer?': 'Open the settings from the business home page, and add it under the printer settings.',
  'How do I mark an item as sold out?': 'Open your menu from the business home page, and switch the item off.',
};

/** The chat's settings and questions live in the support project. */
export function seedSupportChat({ cloud, project }: Seeding) {
  const support = cloud.firestore.project(`${project}-support`);
  // The vector is stored as one string with '@' between its numbers, so a reader has to split it
  // on the same sign.
  Object.entries(ANSWERS).forEach(([prompt, completion], at) =>
    support.set(`qna/entry${at + 1}`, { prompt, completion, embedding: wordVector(prompt).join('@') }),
  );
  // `loggingKeyword` is a piece of the refusal that `systemMessage` dictates, so the two wordings
  // have to change together. The English `faq` likewise repeats the questions in `ANSWERS` word
  // for word.
  support.set('qna/0setting', {
    eng: {
      greeting: 'Hello! Ask me anything about running your shop with Servora.',
      faq: ['How do I add a menu item?', 'How do I connect a printer?', 'How do I mark an item as sold out?'],
    },
    kor: {
      greeting: '안녕하세요! Servora 사용법에 대해 무엇이든 물어보세요.',
      faq: ['메뉴는 어떻게 추가하나요?', '프린터는 어떻게 연결하나요?', '품절 표시는 어떻게 하나요?'],
    },
    systemMessage:
      'You help restaurant staff use Servora. Answer briefly, in the language of the question, and only from the answers given below. ' +
      'If they do not cover the question, say "Sorry, I do not know".',
    loggingKeyword: 'I do not know',
  });
}
