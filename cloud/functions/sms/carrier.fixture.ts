import { onTestFinished, vi } from 'vitest';
import { settings } from '../../settings';

type Answer = Response | Error | Promise<Response>;

/** Connects a carrier, which gives these answers in turn and takes all that comes after them. Gives what it was asked to send. */
export function connectCarrier(...answers: Answer[]) {
  const { sms } = settings;
  settings.sms = { address: 'https://sms.example', user: 'AC1', key: 'secret', sender: 'TILLS' };
  const sent: Record<string, string>[] = [];
  const fetchOthers = globalThis.fetch;
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    if (!(request?.body instanceof URLSearchParams)) return fetchOthers(address, request);
    sent.push(Object.fromEntries(request.body));
    const answer = await (answers.shift() ?? Response.json({}, { status: 201 }));
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => {
    settings.sms = sms;
    fetch.mockRestore();
    logged.mockRestore();
  });
  return { sent, fetch };
}
