/*
 * Raises a device's volume and lets somebody hear the order sound. Both actions catch their own
 * failures: the volume leaves a flag for the page, the sound check shows a toast. Neither rejects
 * for a failed native call, and the details go to the console.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { optionsOutline, settingsOutline } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { CloudFunctions, environment, Held, Shell } from '#platform';
import { AudioManagement } from '#platform/volume';
import { Messages, useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ optionsOutline, settingsOutline });

/**
 * The keys are what the server is sent; the file names are used only when a browser plays the
 * sound itself.
 */
const soundFiles = { main: 'rush.wav', default: 'sub.wav' };

/** Helps to make a device ring loudly enough for new orders. */
@Component({
  selector: 'app-setting-page',
  imports: [UiModule],
  templateUrl: './setting.page.html',
  styleUrl: './setting.page.scss',
})
export class NotificationSettingPage {
  private readonly gv = inject(GlobalVarService);
  private readonly shell = inject(Shell);
  private readonly audio = inject(AudioManagement);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  readonly platform = this.shell.platform;
  /**
   * Starts as this device's platform but can be changed, while `platform` stays fixed.
   */
  deviceTap = this.platform;
  /** The volume could not be set. */
  err = false;

  async makeLouder() {
    this.err = false;
    try {
      // The steps run one after another, and the first failure skips the rest, so the toast
      // appears only once all three streams are set. Streams differ in their maximum, which is why
      // it is asked for per stream.
      await this.audio.setAudioMode({ mode: 'normal' });
      for (const stream of ['ring', 'notification', 'music'] as const)
        await this.audio.setVolume({ stream, volume: (await this.audio.getMaxVolume({ stream })).maxVolume });
      this.messages.toast('The volume is now at its highest.');
    } catch (error) {
      console.warn('The volume was not set.', error);
      this.err = true;
    }
  }

  /** In the shell it goes the whole way of a real notice. A browser gets no pushes, and plays the sound itself. */
  async sendCheckNoti(sound: keyof typeof soundFiles) {
    if (!this.shell.native) return this.held.open('sound', () => this.shell.sounds.play(soundFiles[sound]));
    try {
      // The token belongs to this device's push registration, which keeps the user's other devices
      // out of the check.
      await this.functions.get('/notiSoundCheck', { fcmToken: await this.shell.push.token(), sound }, { relay: true });
    } catch (error) {
      console.warn('The sound check was not sent.', error);
      this.messages.toast('No notification could be sent. Check the connection, and that you are signed in and allow notifications.', {
        color: 'danger',
        duration: 5000,
      });
    }
  }

  openOlderSteps() {
    this.gv.openWindow(environment.androidVolumeHelp);
  }
}
