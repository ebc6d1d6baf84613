import type { NavController } from '@ionic/angular/nav-controller';
import { type Entered, Dialogs, htmlOf, Messages, type Outcome, type Presenter, type Showing, type View, type Wording } from '#ui';
import { vi } from 'vitest';
import { Navigation } from './navigation';

type ViewOf<Kind extends View['kind']> = Extract<View, { kind: Kind }>;

interface Open<Shown extends View = View> {
  view: Shown;
  entered: Entered;
  end(outcome: Outcome): void;
}

/** A wording as it is read: no tags, and "\n" for a line break. */
export function plainText(wording?: Wording): string {
  return htmlOf(wording)
    .replace(/<br\s*\/?>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(Number(code)));
}

/**
 * The person at the screen, for tests of page classes: reads what `Messages` and `Dialogs` show, and answers.
 * Each action waits until there is something to act on, and then lets the page go on to its next wait.
 * Nothing closes by itself here, whatever its duration.
 */
export class Person implements Pick<Presenter, 'show' | 'close' | 'isDialog'> {
  readonly messages = new Messages(this as unknown as Presenter);
  readonly navigation = new Navigation();
  readonly dialogs = new Dialogs(this as unknown as Presenter, this.messages, this.navigation as unknown as NavController);
  /** The screens that were reached by their route. Any other counts as a dialog. */
  readonly routed = new Set<object>();
  /** All that was shown, oldest first. */
  readonly seen: View[] = [];
  /** What components closed their own dialogs with. */
  readonly closings: { data?: unknown; role?: string }[] = [];
  private open: Open[] = [];

  get toasts(): string[] {
    return this.saw('toast').map(toast => plainText(toast.message));
  }

  /** Each alert as its header, sub-header and message, a line each. */
  get alerts(): string[] {
    return this.saw('alert').map(alert => [alert.header, alert.subHeader, plainText(alert.message)].filter(Boolean).join('\n'));
  }

  saw<Kind extends View['kind']>(kind: Kind): ViewOf<Kind>[] {
    return this.seen.filter((view): view is ViewOf<Kind> => view.kind === kind);
  }

  /** Whether an alert, a loading notice, a modal … is on the screen now. */
  sees(kind: View['kind']): boolean {
    return this.open.some(({ view }) => view.kind === kind);
  }

  /** The alert or sheet that lies above the others. */
  get question() {
    return this.open.map(({ view }) => view).findLast(view => view.kind === 'alert' || view.kind === 'sheet');
  }

  /** Taps a button of the topmost alert, sheet or toast that has it. */
  async tap(text: string) {
    const buttonIn = (view: View) => ('buttons' in view ? view.buttons.findIndex(button => button.text === text && !button.disabled) : -1);
    const { view, entered, end } = await this.find(`a button "${text}"`, ['alert', 'sheet', 'toast'], view => buttonIn(view) >= 0);
    const button = buttonIn(view);
    const refused = view.kind === 'alert' && view.buttons[button].role !== 'cancel' && view.accepts?.(entered, button) === false;
    if (!refused) end({ button, entered });
    await pageGoesOn();
  }

  /** Types into an alert: one text for its first field, or texts by field name. */
  async fill(typed: string | Record<string, string>) {
    const { entered } = await this.find('an alert with fields', ['alert'], view => !!view.fields);
    const texts = typeof typed === 'string' ? { [Object.keys(entered.texts)[0]]: typed } : typed;
    const unknown = Object.keys(texts).find(name => !(name in entered.texts));
    if (unknown) throw new Error(`The alert has no field "${unknown}".`);
    Object.assign(entered.texts, texts);
  }

  /** Leaves exactly these radio buttons or tick boxes ticked. */
  async tick(...labels: string[]) {
    const { view, entered } = await this.find('an alert with choices', ['alert'], view => !!view.choices);
    entered.ticked = (view.choices?.options ?? []).filter(({ label }) => labels.includes(label)).map(({ value }) => value);
    if (entered.ticked.length < labels.length) throw new Error(`The alert does not offer all of: ${labels.join(', ')}.`);
  }

  /** Turns each wheel of the picker to a text, and confirms. */
  async pick(...texts: string[]) {
    const { view, end } = await this.find('a picker', ['picker']);
    const data = view.columns.map(({ options }, at) => options.findIndex(({ text }) => text === texts[at]));
    if (data.includes(-1)) throw new Error(`The picker does not offer: ${texts.join(', ')}.`);
    end({ data });
    await pageGoesOn();
  }

  /** The topmost modal or popover: its component and inputs. */
  async dialog() {
    return (await this.find('a dialog', ['modal', 'popover'])).view;
  }

  /** Ends the topmost modal or popover as its component would. */
  async closeDialog(data?: unknown, role?: string) {
    (await this.find('a dialog', ['modal', 'popover'])).end({ data, role });
    await pageGoesOn();
  }

  async tapOutside() {
    const { view, end } = await this.find('anything to tap away', ['alert', 'sheet', 'picker', 'modal', 'popover']);
    if (view.backdropDismiss !== false) end({ role: 'backdrop' });
    await pageGoesOn();
  }

  show(view: View): Showing {
    let end!: Open['end'];
    const closed = new Promise<Outcome>(resolve => {
      end = outcome => {
        this.open = this.open.filter(open => open.view !== view);
        resolve(outcome);
      };
    });
    this.seen.push(view);
    this.open.push({ view, entered: enteredAtFirst(view), end });
    return { opened: Promise.resolve(), closed, dismiss: (outcome = {}) => end(outcome) };
  }

  isDialog(component: object) {
    return !this.routed.has(component);
  }

  async close(component: object, outcome: Outcome) {
    this.closings.push(outcome);
    this.open.findLast(({ view }) => 'component' in view && component instanceof view.component)?.end(outcome);
  }

  private find<Kind extends View['kind']>(what: string, kinds: Kind[], fits: (view: ViewOf<Kind>) => boolean = () => true) {
    const look = () => {
      const found = this.open.findLast(({ view }) => kinds.includes(view.kind as Kind) && fits(view as ViewOf<Kind>));
      if (found) return found as Open<ViewOf<Kind>>;
      throw new Error(`Waited in vain for ${what}. Seen so far: ${JSON.stringify({ alerts: this.alerts, toasts: this.toasts })}`);
    };
    const wait = () => vi.waitFor(look, { timeout: 5000, interval: 5 });
    // A screen's code may still be loading: the first test that opens it waits for all of that.
    return wait().catch(() => vi.dynamicImportSettled().then(wait));
  }
}

function enteredAtFirst(view: View): Entered {
  const { fields = {}, choices } = view.kind === 'alert' ? view : {};
  return {
    texts: Object.fromEntries(Object.entries(fields).map(([name, { value }]) => [name, String(value ?? '')])),
    ticked: choices?.options.filter(({ checked }) => checked).map(({ value }) => value) ?? [],
  };
}

// Taken before a test can swap the timers for fake ones.
const nextTurn = setImmediate;
const pageGoesOn = () => new Promise(resolve => nextTurn(resolve));
