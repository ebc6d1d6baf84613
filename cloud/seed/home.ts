import type { Seeding } from './seeding';

/** The support chat's settings, which live in the support project. */
export function seedHome({ cloud, project }: Seeding) {
  cloud.firestore.project(`${project}-support`).set('qna/0setting', {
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
