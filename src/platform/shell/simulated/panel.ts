/*
 * Puts a hand-operated control panel over the page and wires it to one simulated phone. Buttons
 * and forms call the shell's methods, the shell's journal signals the change, and `draw` then
 * shows the state anew, so handlers do not redraw by themselves. The position is the exception:
 * its field is filled once and does not follow a drive.
 */
import { drive, pointsIn } from './drive';
import type { SimulatedShell } from './simulated-shell';

/**
 * Each becomes an option's text, which is also its value, and so ends up as `data.type` of the
 * test push. They go into the markup unescaped, so keep them plain words.
 */
const PUSH_TYPES = ['neworder', 'important', 'customercall', 'newuser', 'newshop', 'shopreview', 'other'];

const MARKUP = `
<style>
  :host { position: fixed; top: 42%; right: 0; z-index: 100000; font: 13px/1.4 system-ui, sans-serif; color: #f4f4f2; }
  @media print { :host { display: none; } }
  details { display: flex; flex-direction: row-reverse; align-items: flex-start; }
  summary { width: 10px; height: 56px; border-radius: 8px 0 0 8px; background: #62656b; opacity: 0.5; cursor: pointer; list-style: none; }
  summary.ringing { background: #ff7952; opacity: 1; }
  section { display: grid; gap: 8px; width: 264px; padding: 12px; border-radius: 12px; background: #15171a; translate: -4px -30%; }
  div, form { display: flex; gap: 6px; }
  div > *, input, select { flex: 1; min-width: 0; }
  button, input, select { padding: 8px; border: 0; border-radius: 8px; background: #3a3e45; color: inherit; font: inherit; }
  button { cursor: pointer; }
  #tray { flex-direction: column; }
  #tray:empty, #journal:empty { display: none; }
  small, #journal { color: #b4b7bd; overflow-wrap: anywhere; white-space: pre-line; }
  #journal { display: block; max-height: 140px; overflow: auto; }
</style>
<details>
  <summary title="Simulated phone"></summary>
  <section>
    <b id="name"></b>
    <small id="state"></small>
    <div><button id="back">Back</button><button id="pause"></button><button id="network"></button></div>
    <form id="link"><input aria-label="App link" /><button>Open link</button></form>
    <form id="push"><select aria-label="Push type">${PUSH_TYPES.map(type => `<option>${type}</option>`).join('')}</select><button>Push</button></form>
    <form id="place"><input aria-label="Latitude, longitude" placeholder="Position refused" /><button>Move</button><button id="drive" type="button" title="Through several points: put ; between them">Drive</button></form>
    <div id="tray"></div>
    <div id="journal"></div>
  </section>
</details>`;

/** A handle at the right edge of the window that opens the simulated phone's buttons. It is no part of the app's own view. */
export function showPanel(shell: SimulatedShell) {
  const root = document.body.appendChild(document.createElement('simulated-phone')).attachShadow({ mode: 'closed' });
  root.innerHTML = MARKUP;
  // Gives the first match in markup order: a bare `input` is the link field, because it stands
  // before the position's.
  const find = <T extends HTMLElement>(selector: string) => root.querySelector<T>(selector)!;
  const onSubmit = (form: string, action: () => void) =>
    find(form).addEventListener('submit', event => {
      // Otherwise the browser would submit the form by loading a page, and the app would start
      // over.
      event.preventDefault();
      action();
    });

  void Promise.all([shell.device.id(), shell.app.version()]).then(([id, version]) => (find('#name').textContent = `${id} · ${version}`));
  find('#back').hidden = shell.platform !== 'android';
  find('#back').onclick = () => shell.back();
  find('#pause').onclick = () => (shell.state.paused ? shell.resume() : shell.pause());
  find('#network').onclick = () => void shell.setConnected(!shell.state.connected);
  find<HTMLInputElement>('input').value = `${location.origin}/news`;
  onSubmit('#link', () => shell.openLink(find<HTMLInputElement>('input').value));
  const place = find<HTMLInputElement>('#place input');
  place.value = shell.position ? `${shell.position.latitude}, ${shell.position.longitude}` : '';
  // The first valid point counts. Empty text, or a latitude such as 95, leaves no point, so the
  // position becomes null and the app is refused it.
  onSubmit('#place', () => (shell.position = pointsIn(place.value).at(0) ?? null));
  // Pressing Move meanwhile ends a running drive, which notices after its one-second pause that
  // the position is no longer its own.
  find('#drive').onclick = () => void drive(shell, pointsIn(place.value));
  onSubmit('#push', () => {
    const type = find<HTMLSelectElement>('select').value;
    shell.receive({ title: 'Test push', body: type, data: { type } });
  });

  const draw = () => {
    const { paused, connected } = shell.state;
    find('summary').classList.toggle('ringing', shell.ringing.length > 0);
    find('#state').textContent = stateText(shell);
    find('#pause').textContent = paused ? 'Resume' : 'Pause';
    find('#network').textContent = connected ? 'Go offline' : 'Go online';
    // Each button keeps the message object itself, since `tap` takes it out of the tray by
    // identity.
    find('#tray').replaceChildren(
      ...shell.push.tray.map(message =>
        Object.assign(document.createElement('button'), { textContent: `Tap: ${message.title}`, onclick: () => shell.tap(message) }),
      ),
    );
    find('#journal').textContent = shell.journal.entries
      .map(({ kind, text }) => `${kind}: ${text}`)
      .reverse()
      .join('\n');
  };
  shell.journal.changed.subscribe(draw);
  // A Subject replays nothing to a new subscriber, so the first picture needs its own call.
  draw();
}

/**
 * Conditions that do not hold leave `false`, which the filter drops; the topics line stays in each
 * case. With "rush.mp3" looping and the topic "ann" it gives "Ringing: rush.mp3", then "Topics:
 * ann".
 */
function stateText({ state, ringing, push }: SimulatedShell) {
  return [
    state.awake && 'Screen kept awake',
    !state.statusBar && 'Status bar hidden',
    ringing.length > 0 && `Ringing: ${ringing.join(', ')}`,
    `Topics: ${[...push.topics].join(', ') || 'none'}`,
  ]
    .filter(Boolean)
    .join('\n');
}
