import { Component } from '@angular/core';
import { EditorInputs, type EditorResult } from './editor-inputs';

@Component({ selector: 'app-addmenu', template: '' })
export class AddmenuPage extends EditorInputs {
  declare readonly closesWith: EditorResult;
}
