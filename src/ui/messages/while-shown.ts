import type { Held } from '#platform';
import type { Question } from './messages';

/** Takes a notice or question away when `held` is released, or when another is shown under the same name. */
export function whileShown<Shown extends { dismiss(): void }>(held: Held, name: string, shown: Shown): Shown {
  held.open(name, () => () => shown.dismiss());
  return shown;
}

/**
 * Asks one such question at a time. There is no answer for a second tap, nor once `held` is released, which withdraws it. Whoever answers and
 * then leaves the screen, while the question still fades out, has answered.
 */
export async function askOnce<Answer>(held: Held, name: string, ask: () => Question<Answer>): Promise<Answer | undefined> {
  if (held.has(name)) return undefined;
  const question = ask();
  let waiting = true;
  held.open(name, () => () => {
    if (waiting) question.dismiss();
    waiting = false;
  });
  const answer = await question;
  if (!waiting) return answer === false ? undefined : answer;
  waiting = false;
  held.release(name);
  return answer;
}
