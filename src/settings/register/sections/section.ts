import { Directive, Input } from '@angular/core';
import type { RegisterPage } from '../register.page';

/** A part of the hub's template. It shows the page's fields and calls its operations, and has no box of its own in the grid. */
@Directive({ host: { style: 'display: contents' } })
export abstract class HubSection {
  @Input({ required: true }) page!: RegisterPage;
}
