import { MINUTE_MS } from '#records';

/**
 * For what is the same for all who ask, by its name. Whoever asks together, or within a minute, shares one question to the service. After a
 * failure, the next asks anew.
 */
export function askedOnceAMinute<Name, Answer>(ask: (name: Name) => Promise<Answer>) {
  const asked = new Map<Name, { time: number; answer: Promise<Answer> }>();
  return (name: Name): Promise<Answer> => {
    const known = asked.get(name);
    if (known && Date.now() - known.time < MINUTE_MS) return known.answer;
    const question = { time: Date.now(), answer: ask(name) };
    asked.set(name, question);
    question.answer.catch(() => asked.get(name) === question && asked.delete(name));
    return question.answer;
  };
}
