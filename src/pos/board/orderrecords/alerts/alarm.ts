import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Shell } from '#platform';

/** The board's two sounds. */
export class BoardAlarm {
  private readonly gv = inject(GlobalVarService);
  private readonly sounds = inject(Shell).sounds;
  private readonly order = this.sounds.load('assets/sounds/rush.mp3');
  private readonly call = this.sounds.load('assets/sounds/client_call.mp3');

  private get options() {
    return this.gv.shoptemp?.data.POS_options;
  }

  /** Only something on the screen that silences it may have it ring on. */
  ringOrder({ untilSilenced }: { untilSilenced: boolean }) {
    if (this.options?.big_noti_disabled_sound === false) return;
    if (untilSilenced) this.order.repeat();
    else this.order.play();
  }

  /** A table calls, or the hall has more to serve. */
  ringCall() {
    this.call.play();
  }

  /** The "New Order" tab was tapped. */
  newOrdersSeen() {
    if (!this.options?.turnoffnoti_anywhere) this.silence();
  }

  silence() {
    this.order.stop();
  }
}
