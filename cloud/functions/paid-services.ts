// The border to the services outside that the platform pays for by the question. What functions ask there is counted here, so that no
// function can forget it. Triggers and jobs have no caller, and are not counted.
import { countedAs } from './access';
import type { Counted } from './allowances';
import { type Context, trySpend } from './function';

export function withCountedServices(context: Context): Context {
  /** Counts whatever the service is asked. */
  const counted = <Name extends 'maps' | 'textAi' | 'speech' | 'mail'>(name: Name, what: Counted): Context[Name] =>
    new Proxy(context[name], {
      get:
        (service, method) =>
        async (...question: unknown[]) => {
          await context.limits.spend(what, undefined, name === 'mail' ? await countedAs(context) : context.address);
          return (Reflect.get(service, method) as (...question: unknown[]) => unknown).apply(service, question);
        },
    });
  const QUESTIONS = 'questions to paid services';
  return {
    ...context,
    maps: counted('maps', QUESTIONS),
    textAi: counted('textAi', QUESTIONS),
    speech: counted('speech', QUESTIONS),
    mail: counted('mail', 'mails'),
  };
}

type Paying = Pick<Context, 'limits' | 'documents' | 'caller' | 'address'>;

/** Has a card pay, unless too many were refused. Hundreds may be at their banks at the same time, so none counts before it is refused. */
export async function payByCard<Answer>(
  shopkey: string,
  context: Paying,
  pay: () => Promise<Answer>,
  isRefused: (answer: Answer) => boolean,
): Promise<Answer> {
  await context.limits.spend('refused cards', shopkey, await countedAs(context), 0);
  const answer = await pay();
  if (isRefused(answer)) await countRefused(shopkey, context);
  return answer;
}

/** The payer must hear of it whatever becomes of the count. */
export const countRefused = async (shopkey: string, context: Paying) =>
  trySpend(context.limits, 'refused cards', shopkey, await countedAs(context));
