import type { TextAi } from '../functions/outside';

const PHRASES = [
  { english: 'Hello', korean: '안녕하세요', chinese: '你好', japanese: 'こんにちは' },
  { english: 'Thank you', korean: '감사합니다', chinese: '謝謝', japanese: 'ありがとうございます' },
  { english: 'Coffee', korean: '커피', chinese: '咖啡', japanese: 'コーヒー' },
];

/** Stands in for the text AI. It translates the few phrases that it knows, and to any other answers with words that are no JSON. */
export const phraseBook: TextAi = {
  async ask(_path, { prompt }) {
    const asked = /"([^"]*)"$/.exec(String(prompt))?.[1].trim().toLowerCase();
    const phrase = PHRASES.find(languages => Object.values(languages).some(text => text.toLowerCase() === asked));
    return { choices: [{ text: phrase ? JSON.stringify(phrase) : 'That is not in my phrase book.' }] };
  },
};
