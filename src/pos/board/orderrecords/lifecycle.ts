/*
 * Takes the board through creation, showing, leaving, reloading and its end. `create` loads the
 * user and the saved settings before it starts the board, and goes home instead when the user has
 * no shop. Waiting work is registered with `held` or `heldInView`, and `destroy` releases both.
 */
import { deviceKeys } from '#app';
import type { Board } from '../board';
import { boardKeys } from './board-keys';
import * as events from './events';
import { restorePanelwidth } from './floor/split-view';
import { hallSettingOf } from './hall/setting';

const RELOAD_PAUSE_MS = 3000;

export async function create(board: Board) {
  const { gv, storage, authdata, held } = board;
  board.POSTYPE = gv.POSTYPE || false;
  board.splitview = !!gv.splitview;
  board.shopinfoLoading = true;
  measure(board);

  const [user, dockettype, awakemode, showOngoingorder, hallMode, hallSetting] = await held.latest(
    'creation',
    Promise.all([
      authdata.knownUser(),
      storage.get(boardKeys.dockettype),
      storage.get(boardKeys.awakemode),
      storage.get(boardKeys.showOngoingorder),
      storage.get(boardKeys.hallMode),
      storage.get(deviceKeys.hallSetting),
    ]),
  );
  const goHome = () => {
    // Released before navigating, so that the session watch below cannot call this again on the
    // way out.
    held.releaseAll();
    void board.navCtrl.navigateRoot('/home');
  };
  if (!user?.shopkey) return goHome();
  // Whoever changes or loses the shop while the board is open must not go on working its orders.
  const { shopkey } = user;
  // An undefined user is let pass; null, or a user of another shop, sends the board home.
  held.open('session', () => authdata.user$.subscribe(now => now === undefined || now?.shopkey === shopkey || goHome()));

  board.dockettype = dockettype ?? board.dockettype;
  board.awakemode = !!awakemode;
  board.showOngoingorder = !!showOngoingorder;
  board.hallMode = !!hallMode;
  board.hallSetting = hallSettingOf(hallSetting);
  events.created(board);
  board.start();
}

export function measure(board: Board) {
  board.devWidth = board.platform.width();
  board.devHeight = board.platform.height();
}

export async function show(board: Board) {
  const { gv, storage } = board;
  gv.billid = gv.billdata = null;
  gv.tableDocketsAPADOrderkeys = [];
  board.newordernoti_blocker = false;
  void board.menuCtrl.enable(false);
  // A till that starts on the board shows it before it knows who is signed in.
  const user = gv.user ?? (await board.heldInView.latest('user', board.authdata.knownUser()));
  if (!user?.shopkey) return;
  events.shown(board);

  // The customer screen is read alongside, and its result is not used here.
  const [beeps, columns] = await Promise.all([
    storage.get(deviceKeys.printerBeepSound),
    storage.get(deviceKeys.docketColumns),
    board.customerScreen.read(user.shopkey),
  ]);
  board.docketColumns = columns ?? 0;
  // The beep is on unless it was saved as off.
  board.printfunc.togglePrinterBeep(beeps ?? true);
}

export function leave(board: Board) {
  board.newordernoti_blocker = true;
  void board.menuCtrl.enable(true);
  events.left(board);
}

export function destroy(board: Board) {
  board.held.releaseAll();
  board.heldInView.releaseAll();
  if (board.awakemode) void board.shell.screen.keepAwake(false);
}

export function reload(board: Board) {
  // The empty timer serves as a lock: a second reload 1000 ms after the first finds 'reloaded'
  // held, skips `start` and only restores the panel width.
  if (!board.held.has('reloaded')) {
    board.held.after('reloaded', RELOAD_PAUSE_MS, () => undefined);
    board.start();
  }
  void restorePanelwidth(board);
}
