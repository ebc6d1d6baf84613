import { Component, inject, Input } from '@angular/core';
import { CloudFunctions, within } from '#platform';
import { VOICES, type VoiceSetting } from '#records/screens';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { TvEditor } from '../tv/tv-editor';

const ANSWER_MS = 20_000;

/** The voice and the words with which a TV calls a waiting party. */
@Component({
  selector: 'app-tv-voice',
  imports: [UiModule],
  templateUrl: './voice.component.html',
  styleUrl: './sections.scss',
})
export class VoiceComponent extends TvEditor {
  @Input({ required: true }) voice!: VoiceSetting;
  private readonly functions = inject(CloudFunctions);
  /** Unset while the field shows the stored message. */
  private typed?: string;
  private output?: AudioContext;

  get ttsCustomMessage() {
    return this.typed ?? this.voice.customerMessage;
  }

  set ttsCustomMessage(text: string) {
    this.typed = text;
  }

  async onSetVoiceType() {
    const choices = VOICES.map(option => ({ text: option.descript, value: option }));
    const option = await askOnce(this.held, 'question', () =>
      this.messages.sheet({ header: 'Voice Type', buttons: [...choices, 'Cancel'] }),
    );
    if (typeof option === 'object') await this.attempt(() => this.settings.setVoice(this.shopkey, option), 'The voice was not saved.');
  }

  onRefreshCustomerMessage() {
    this.typed = undefined;
  }

  async onSaveCustomerVoiceMessage() {
    const message = this.ttsCustomMessage;
    if (!message) return void this.messages.toast('사용자 메시지를 입력하세요.');
    await this.attempt(async () => {
      tellIfQueued(this.messages, await this.settings.setMessage(this.shopkey, message), '사용자 메시지가 저장 되었습니다.');
      if (this.typed === message) this.typed = undefined;
    }, 'The message was not saved.');
  }

  async onVoicePlay() {
    const { languageCode, name, ssmlGender, audioEncoding } = this.voice.option;
    const request = {
      input: { text: `32, ${this.ttsCustomMessage || 'Please come inside'}` },
      voice: { languageCode, name, ssmlGender },
      audioConfig: { audioEncoding },
    };
    try {
      // Before the request: some browsers let only a tap start an output.
      const output = this.openOutput();
      const answer = await within(ANSWER_MS, this.functions.post<{ audioContent?: unknown }>('/speech/v1beta1/text:synthesize', request));
      if (typeof answer?.audioContent !== 'string') throw new Error('Unsupported data type');
      const source = new AudioBufferSourceNode(output, { buffer: await decodeAudioData(output, answer.audioContent) });
      source.connect(output.destination);
      source.start();
    } catch (error) {
      tellFailure(this.messages, 'The sample was not played.', error);
    }
  }

  private openOutput() {
    if (this.output) return this.output;
    const output = (this.output = new AudioContext());
    this.held.open('output', () => () => void output.close());
    return output;
  }
}

function decodeAudioData(output: AudioContext, base64: string): Promise<AudioBuffer> {
  const { buffer } = Uint8Array.from(atob(base64), character => character.charCodeAt(0));
  return output.decodeAudioData(buffer).catch((cause: unknown) => Promise.reject(new Error('Failed to decode audio data', { cause })));
}
