import { crc32 } from 'node:zlib';
import type { TextAi } from '../functions/outside';

const PHRASES = [
  { english: 'Hello', korean: '안녕하세요', chinese: '你好', japanese: 'こんにちは' },
  { english: 'Thank you', korean: '감사합니다', chinese: '謝謝', japanese: 'ありがとうございます' },
  { english: 'Coffee', korean: '커피', chinese: '咖啡', japanese: 'コーヒー' },
];

const COMPONENTS = 256;
const EMPTY_WORDS = new Set('a an as can do how i is my the to what where'.split(' '));

const wordsOf = (text: string) => (text.toLowerCase().match(/[\p{L}\d]+/gu) ?? []).filter(word => !EMPTY_WORDS.has(word));

/** Counts words, so texts that share some are near each other. */
export function wordVector(text: string): number[] {
  const vector = Array.from({ length: COMPONENTS }, () => 0);
  for (const word of wordsOf(text)) vector[crc32(word) % COMPONENTS]++;
  return vector;
}

/** To a phrase that it does not know, it answers with words that are no JSON. */
function translate(prompt: string) {
  const asked = /"([^"]*)"$/.exec(prompt)?.[1].trim().toLowerCase();
  const phrase = PHRASES.find(languages => Object.values(languages).some(text => text.toLowerCase() === asked));
  return phrase ? JSON.stringify(phrase) : 'That is not in my phrase book.';
}

/** Repeats the answer of the example that it was given, if the question shares a word with it. */
function chat(messages: { content?: unknown }[]) {
  const [system = '', question = ''] = messages.slice(-2).map(message => String(message?.content));
  const [example = '', answer] = system.split(' prompt: ')[1]?.split('completion: ') ?? [];
  return wordsOf(question).some(word => wordsOf(example).includes(word)) ? answer : 'Sorry, I do not know.';
}

/** Stands in for the text AI. */
export const phraseBook: TextAi = {
  async ask(path, { prompt, input, messages }) {
    if (path === '/v1/embeddings') return { data: [{ embedding: wordVector(String(input)) }] };
    if (path === '/v1/completions') return { choices: [{ text: translate(String(prompt)) }] };
    return { choices: [{ message: { role: 'assistant', content: chat(Array.isArray(messages) ? messages : []) } }] };
  },
};
