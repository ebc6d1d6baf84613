import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';

type RingerMode = 'silent' | 'vibrate' | 'normal';
type VolumeStream = 'ring' | 'music' | 'notification' | 'system';

/** Android's ringer mode and volumes, through the shell's plug-in of this name. Any call may fail, as under "Do not disturb". */
@Injectable({ providedIn: 'root', useFactory: pluginOfThisDevice })
export abstract class AudioManagement {
  abstract setAudioMode(options: { mode: RingerMode }): Promise<void>;
  abstract getMaxVolume(options: { stream: VolumeStream }): Promise<{ maxVolume: number }>;
  abstract setVolume(options: { stream: VolumeStream; volume: number }): Promise<void>;
}

/** The simulated phone's. It refuses while the address has `?dnd`. */
export class PretendedAudio implements AudioManagement {
  mode: RingerMode = 'vibrate';
  readonly volumes: Record<VolumeStream, number> = { ring: 2, music: 2, notification: 2, system: 2 };
  doNotDisturb = new URLSearchParams(globalThis.location?.search).has('dnd');

  async setAudioMode({ mode }: { mode: RingerMode }) {
    if (this.doNotDisturb) throw new Error('Not allowed to change the ringer mode.');
    this.mode = mode;
  }

  async getMaxVolume({ stream }: { stream: VolumeStream }) {
    return { maxVolume: stream === 'music' ? 15 : 7 };
  }

  async setVolume({ stream, volume }: { stream: VolumeStream; volume: number }) {
    this.volumes[stream] = volume;
  }
}

function pluginOfThisDevice(): AudioManagement {
  if (!Capacitor.isNativePlatform()) return new PretendedAudio();
  // A plug-in pretends to have every method, so the injector would take it for one with `ngOnDestroy`.
  const plugin = registerPlugin<AudioManagement>('AudioManagement');
  return {
    setAudioMode: options => plugin.setAudioMode(options),
    getMaxVolume: options => plugin.getMaxVolume(options),
    setVolume: options => plugin.setVolume(options),
  };
}
