import { Component, Input } from '@angular/core';
import type { StoredImage, WaitBoard } from '#records/screens';
import { UiModule } from '#ui/controls';
import { type FilePicker, takeFiles } from '#ui/editing';
import { contentTypeOf } from '../tv/screen-settings';
import { countMark, TvEditor } from '../tv/tv-editor';

/** The icon and the banners of the waiting board. */
@Component({
  selector: 'app-tv-wait-board',
  imports: [UiModule],
  templateUrl: './wait-board.component.html',
  styleUrl: './sections.scss',
})
export class WaitBoardComponent extends TvEditor {
  @Input({ required: true }) waitBoard!: WaitBoard;
  protected readonly countMark = countMark;

  async onUploadFileWithWaitBoardICon(picker: FilePicker) {
    const file = takeFiles(picker).find(contentTypeOf);
    if (!file || (this.waitBoard.icon.path && !(await this.isConfirmed('아이콘 이미지를 교체 하시겠습니까?')))) return;
    await this.attempt(() => this.settings.setIcon(this.shopkey, file), 'The icon was not saved.');
  }

  async onDeleteWithWaitBoardIcon() {
    const { icon } = this.waitBoard;
    if (!(await this.isConfirmed())) return;
    await this.attempt(() => this.settings.removeIcon(this.shopkey, icon), 'The icon was not deleted.', '아이콘이 삭제 되었습니다.');
  }

  async onUploadFileWithWaitBoardBanner(picker: FilePicker) {
    const file = takeFiles(picker).find(contentTypeOf);
    if (file) await this.attempt(() => this.settings.addBanner(this.shopkey, file), 'The banner was not added.');
  }

  async onDeleteWithWaitBoardBanner(banner: StoredImage) {
    if (!(await this.isConfirmed())) return;
    await this.attempt(() => this.settings.removeBanner(this.shopkey, banner), 'The banner was not deleted.', '배너가 삭제 되었습니다.');
  }

  onChangePreviousIndex(banner: StoredImage) {
    return this.move(banner, -1);
  }

  onChangeNextIndex(banner: StoredImage) {
    return this.move(banner, 1);
  }

  private move(banner: StoredImage, step: -1 | 1) {
    return this.attempt(() => this.settings.moveBanner(this.shopkey, banner, step), 'The banner was not moved.');
  }
}
