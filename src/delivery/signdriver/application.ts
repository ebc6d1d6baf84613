import type { SessionUser } from '#app';
import type { DriverApplication } from '#records/account';

export type Answers = Omit<DriverApplication, 'state' | 'createdDate'>;
export type DriverQuestion = keyof Answers;
export type Photo = 'licence' | 'passport';

export const LATER = 'later';

/** What each step asks. */
export const steps: DriverQuestion[][] = [['email', 'name', 'mobile', 'city', 'vehicle'], ['licence'], ['visa'], ['passport'], ['abn']];

export const isGiven = (answer: Answers[DriverQuestion] | undefined) => !!(typeof answer === 'string' ? answer.trim() : answer);

/** The wizard's fields for each question: its answer, what locks it, and what says that "Next" found it missing. */
export const fields = {
  email: { answer: 'uemail', lock: 'existemail', missing: 'noemail' },
  name: { answer: 'uname', lock: 'existname', missing: 'noname' },
  mobile: { answer: 'umobile', lock: 'existmobile', missing: 'nomobile' },
  city: { answer: 'ucity', lock: 'existcity', missing: 'nocity' },
  vehicle: { answer: 'uvehicle', lock: 'existvehicle', missing: 'novehicle' },
  licence: { answer: 'ulicence', lock: 'existlicence', missing: 'nolicence' },
  visa: { answer: 'uvisa', lock: 'existvisa', missing: 'novisa' },
  passport: { answer: 'upassport', lock: 'existpassport', missing: 'nopassport' },
  abn: { answer: 'uabn', lock: 'existabn', missing: 'noabn' },
} as const satisfies Record<DriverQuestion, object>;

type Fields = typeof fields;
export type Form = { [Q in DriverQuestion as Fields[Q]['answer']]: Answers[Q] } & Record<
  Fields[DriverQuestion]['lock' | 'missing'],
  boolean
>;

/** What an earlier application holds cannot be changed, but for an ABN that was to follow. The profile's own values win. */
export function prefill(stored?: Partial<Answers>, user?: SessionUser): Form {
  const profile: Partial<Record<DriverQuestion, string | null>> = { email: user?.email, name: user?.name, mobile: user?.contact };
  const filled = steps.flat().flatMap(question => {
    const { answer, lock, missing } = fields[question];
    const isLocked = isGiven(stored?.[question]) && (question !== 'abn' || stored?.abn !== LATER);
    return [
      [answer, profile[question] || (isLocked ? stored?.[question] : '')],
      [lock, isLocked],
      [missing, false],
    ];
  });
  return Object.fromEntries(filled) as Form;
}

export const answersOf = (form: Form) =>
  Object.fromEntries(steps.flat().map(question => [question, form[fields[question].answer]])) as Answers;
