import type { SessionUser } from '#app';
import type { DriverApplication } from '#records/account';

export type Answers = Omit<DriverApplication, 'state' | 'createdDate'>;
export type Question = keyof Answers;

export const LATER = 'later';

export const noAnswers: Answers = { email: '', name: '', mobile: '', city: '', vehicle: '', licence: '', visa: '', passport: '', abn: '' };

/** What each step asks. */
const steps: Question[][] = [['email', 'name', 'mobile', 'city', 'vehicle'], ['licence'], ['visa'], ['passport'], ['abn']];

export const LAST_STEP = steps.length;

const isGiven = (answer: Answers[Question] | undefined) => !!(typeof answer === 'string' ? answer.trim() : answer);

export const missingAt = (step: number, answers: Answers) => steps[step - 1].filter(question => !isGiven(answers[question]));

/** What an earlier application holds cannot be changed, but for an ABN that was to follow. The profile's own values win. */
export function prefill(stored: Partial<Answers> | undefined, user: SessionUser): { answers: Answers; locked: Set<Question> } {
  const locked = new Set(steps.flat().filter(question => isGiven(stored?.[question]) && (question !== 'abn' || stored?.abn !== LATER)));
  const answers: Answers = { ...noAnswers, ...Object.fromEntries([...locked].map(question => [question, stored?.[question]])) };
  return {
    locked,
    answers: { ...answers, email: user.email || answers.email, name: user.name || answers.name, mobile: user.contact || answers.mobile },
  };
}
