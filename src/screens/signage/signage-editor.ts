import { Directive, Input } from '@angular/core';
import type { Doc } from '#platform';
import { ANIMATION_TYPES, type SignageList, type StoredImage, type TvDisplay } from '#records/screens';
import { askOnce } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import { contentTypeOf } from '../tv/screen-settings';
import { TvEditor } from '../tv/tv-editor';
import { newList, placeOf, SHORTEST_DURATION_MS, withTv } from './lists';

type Rule = (lists: SignageList[], at: number) => SignageList[];

const NOT_SAVED = 'The signage was not saved.';
const setting =
  (fields: (list: SignageList) => Partial<SignageList>): Rule =>
  (lists, at) =>
    lists.with(at, { ...lists[at], ...fields(lists[at]) });

/** The operations on a shop's signage lists, which the TV page and the settings hub each show in their own way. */
@Directive()
export abstract class SignageEditor extends TvEditor {
  @Input() digitalSignages: SignageList[] = [];
  @Input() connectTvList: Doc<TvDisplay>[] = [];

  onAddDigitalSignage() {
    return this.attempt(() => this.settings.changeSignage(this.shopkey, lists => [...lists, newList()]), NOT_SAVED, '추가 되었습니다.');
  }

  async onDeleteDigitalSignage(index: number) {
    const { list, change } = this.remember(index);
    if (!(await this.isConfirmed())) return;
    const remove = async () => {
      await this.deleteFiles(list.images);
      await change((lists, at) => lists.toSpliced(at, 1));
    };
    await this.attempt(remove, '오류가 발생하여 삭제를 실패하였습니다.', '삭제 되었습니다.');
  }

  async onAddDigitalSignageImage(picker: FilePicker, index: number) {
    const { change } = this.remember(index);
    const [file] = takeFiles(picker);
    if (!file || !contentTypeOf(file)) return;
    const add = async () => {
      const { url, path } = await this.settings.onImageUpload(this.shopkey, 'DigitalSignage', file);
      await change(setting(({ images }) => ({ images: [...images.filter(image => image.url !== url), { url, path }] })));
    };
    await this.attempt(add, 'The image was not added.', `'${file.name}' 저장 되었습니다.`);
  }

  /** Without a position, all of the list's images. */
  async onDeleteDigitalSignageImage(index: number, imageIndex?: number) {
    const { list, change } = this.remember(index);
    const doomed = imageIndex === undefined ? list.images : [list.images[imageIndex]];
    if (!(await this.isConfirmed())) return;
    const remove = async () => {
      await this.deleteFiles(doomed);
      await change(setting(({ images }) => ({ images: images.filter(({ url }) => !doomed.some(image => image.url === url)) })));
    };
    await this.attempt(remove, 'The image was not deleted.', '이미지가 삭제 되었습니다.');
  }

  async onSetDigitalSignageUUID(index: number) {
    if (!this.connectTvList.length) return void this.messages.toast('등록 된 Android TV가 없습니다.');
    const { change } = this.remember(index);
    const choices = this.connectTvList.map(({ data }) => ({ text: data.name ?? '', value: data }));
    const tv = await askOnce(this.held, 'question', () =>
      this.messages.sheet({ header: 'Android TV 지정', buttons: [...choices, 'Cancel'] }),
    );
    if (typeof tv === 'object') await this.attempt(() => change((lists, at) => withTv(lists, at, tv)), NOT_SAVED, 'TV가 지정 되었습니다.');
  }

  async onSetDigitalSignageAnimationType(index: number) {
    const { change } = this.remember(index);
    const ask = () => this.messages.sheet({ header: 'Animation Type', buttons: [...ANIMATION_TYPES, 'Cancel'] });
    const animationType = await askOnce(this.held, 'question', ask);
    if (!animationType || animationType === 'Cancel') return;
    await this.attempt(() => change(setting(() => ({ animationType }))), NOT_SAVED, 'Animation Type이 지정 되었습니다.');
  }

  /** Asks for the number unless one was typed into the page. */
  async onSetDigitalSignageDuration(index: number, typed?: string) {
    const { list, change } = this.remember(index);
    const field = { type: 'number', value: String(list.duration ?? '') } as const;
    const text = typed ?? (await askOnce(this.held, 'question', () => this.messages.prompt({ header: 'Duration', field })));
    if (text === undefined) return;
    const duration = Number(text);
    if (!Number.isFinite(duration) || duration < SHORTEST_DURATION_MS)
      return void this.messages.toast(`Enter the duration in milliseconds, at least ${SHORTEST_DURATION_MS}.`);
    await this.attempt(() => change(setting(() => ({ duration }))), NOT_SAVED, 'Duration이 변경 되었습니다.');
  }

  /** The list that was tapped, and a way to change that one wherever it stands by then. */
  private remember(index: number) {
    const { shopkey } = this;
    const list = this.digitalSignages[index];
    const change = (rule: Rule) =>
      this.settings.changeSignage(shopkey, lists => {
        const at = placeOf(list, index, lists);
        if (at === undefined) throw new Error('Another device has changed or deleted the list.');
        return rule(lists, at);
      });
    return { list, change };
  }

  private deleteFiles(images: StoredImage[]) {
    return Promise.all(images.map(image => this.settings.deleteFile(image, this.shopkey)));
  }
}
