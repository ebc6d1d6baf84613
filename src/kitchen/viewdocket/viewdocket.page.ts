import { DecimalPipe } from '@angular/common';
import { Component, ElementRef, inject, type OnInit } from '@angular/core';
import { LineState } from '#records';
import type { Inputs } from '#ui';
import { docketLines, placeOf, type ViewedOrder } from './docket-lines';

/** One docket to look at, with one of its lines framed. */
@Component({
  selector: 'app-viewdocket',
  imports: [DecimalPipe],
  templateUrl: './viewdocket.page.html',
  styleUrl: './viewdocket.page.scss',
})
export class ViewdocketPage implements OnInit {
  declare readonly opensWith: Inputs<ViewdocketPage, 'orderdata', 'itemindex'>;

  orderdata?: ViewedOrder;
  itemindex?: number;

  place = '';
  lines: ReturnType<typeof docketLines> = [];
  readonly stateNames = Object.fromEntries(Object.entries(LineState).map(([name, state]) => [state, name]));

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit() {
    if (!this.orderdata) return;
    this.place = placeOf(this.orderdata);
    this.lines = docketLines(this.orderdata);
  }

  /** On a long docket the framed line may lie out of sight. */
  ionViewDidEnter() {
    this.element.querySelector('.framed')?.scrollIntoView({ block: 'nearest' });
  }
}
