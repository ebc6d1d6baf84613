import type { SessionUser } from '#app';
import type { DriverApplication } from '#records/account';

export type Answers = Omit<DriverApplication, 'state' | 'createdDate'>;
export type DriverQuestion = keyof Answers;
export type Photo = 'licence' | 'passport';

export const LATER = 'later';

/** What each step asks. */
export const steps: DriverQuestion[][] = [['email', 'name', 'mobile', 'city', 'vehicle'], ['licence'], ['visa'], ['passport'], ['abn']];

export const isGiven = (answer: Answers[DriverQuestion] | undefined) => !!(typeof answer === 'string' ? answer.trim() : answer);

/** The wizard's fields for each question: `u…` is the answer, `exist…` locks it, and `no…` says that "Next" found it missing. */
export type Form = { [Q in DriverQuestion as `u${Q}`]: Answers[Q] } & Record<`exist${DriverQuestion}` | `no${DriverQuestion}`, boolean>;

/** What an earlier application holds cannot be changed, but for an ABN that was to follow. The profile's own values win. */
export function prefill(stored?: Partial<Answers>, user?: SessionUser): Form {
  const profile: Partial<Record<DriverQuestion, string | null>> = { email: user?.email, name: user?.name, mobile: user?.contact };
  const fields = steps.flat().flatMap(question => {
    const isLocked = isGiven(stored?.[question]) && (question !== 'abn' || stored?.abn !== LATER);
    return [
      [`u${question}`, profile[question] || (isLocked ? stored?.[question] : '')],
      [`exist${question}`, isLocked],
      [`no${question}`, false],
    ];
  });
  return Object.fromEntries(fields) as Form;
}

export const answersOf = (form: Form) => Object.fromEntries(steps.flat().map(question => [question, form[`u${question}`]])) as Answers;
