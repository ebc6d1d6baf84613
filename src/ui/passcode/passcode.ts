import type { ShopCodes } from '#records';
import type { Messages, Question } from '../messages/messages';
import type { AlertOptions } from '../messages/views';

interface Words<Way> extends AlertOptions {
  /** "Password" unless told. */
  placeholder?: string;
  /** The ways to go on, beside "Cancel"; "Confirm" unless told. */
  buttons?: readonly Way[];
  /** Those of them that need no code. */
  free?: readonly NoInfer<Way>[];
  /** Asks for up to four digits on a number pad. */
  digits?: boolean;
  /** The toast for a wrong code: "Wrong password" unless told, none for false. */
  wrong?: string | false;
}

/** Counts the wrong entries. A text says why one does not count. */
interface Tries {
  judge(isRight: boolean): boolean | string;
}

interface KnownCode {
  tries: Tries;
  /** Older shops hold a number. Without a code no entry is right; hand in the empty text where an empty entry is. */
  code: string | number | null | undefined;
  /** A wrong code leaves the question open for another try. */
  staysOpen?: boolean;
}

interface CheckedCode {
  /** For a code that this device may not know. A text says why it could not be checked, and is shown in place of `wrong`. */
  verify(typed: string): boolean | string | Promise<boolean | string>;
}

/** How most screens ask for the management password. In a shop without one, and while it is not known, no entry is right. */
export const forManagement = ({ codes, tries }: { codes?: ShopCodes; tries: Tries }) => ({
  tries,
  placeholder: 'Password for management',
  wrong: 'Password for management is incorrect',
  code: codes?.password_manage || null,
});

/** Asks for one of the shop's codes. Answers with the button that was tapped if the code is right, and else with nothing. */
export function askPasscode<const Way extends string = 'Confirm'>(
  messages: Messages,
  question: Words<Way> & (KnownCode | CheckedCode),
): Question<Way | undefined> {
  const { header, subHeader, message, cssClass, backdropDismiss, duration } = question;
  const { placeholder = 'Password', buttons = ['Confirm'], digits, wrong = 'Wrong password' } = question;
  const passes = (verdict: boolean | string) => {
    const complaint = verdict === false ? wrong : verdict;
    if (typeof complaint === 'string') messages.toast(complaint, { duration: 2500 });
    return verdict === true;
  };

  const asked = messages.form<'code', string>({
    header,
    subHeader,
    message,
    cssClass,
    backdropDismiss,
    duration,
    fields: { code: { type: 'password', placeholder, attributes: digits ? { maxlength: 4, inputmode: 'decimal' } : {} } },
    buttons: ['Cancel', ...buttons],
    check: ({ code }) => !('code' in question && question.staysOpen) || passes(verdictOn(question, code)),
  });

  let withdrawn = false;
  const answer = asked.then(async entered => {
    if (!entered) return undefined;
    if (question.free?.includes(entered.button as Way)) return entered.button as Way;
    const typed = entered.values.code;
    const verdict = 'code' in question ? verdictOn(question, typed) : await question.verify(typed);
    return !withdrawn && passes(verdict) ? (entered.button as Way) : undefined;
  });
  const dismiss = () => {
    withdrawn = true;
    asked.dismiss();
  };
  return Object.assign(answer, { dismiss });
}

const verdictOn = ({ code, tries }: KnownCode, typed: string) => tries.judge(code != null && typed === String(code));
