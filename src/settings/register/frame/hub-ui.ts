/*
 * Bundles the hub's building blocks, so that a section gets them with one import.
 */
import { NgModule } from '@angular/core';
import { UiModule } from '#ui/controls';
import { ChipComponent, SubheadingComponent, ToolComponent } from './controls';
import { SearchedDirective } from './searched.directive';
import { SectionComponent } from './section.component';
import { HubSettingComponent } from './hub-setting.component';
import { TextEntryComponent } from './text-entry.component';

/**
 * One list serves both purposes, because Angular lets a module export a standalone component only
 * if it imports it too.
 */
const pieces = [
  UiModule,
  SectionComponent,
  HubSettingComponent,
  ToolComponent,
  ChipComponent,
  SubheadingComponent,
  TextEntryComponent,
  SearchedDirective,
];

/** What the hub's sections are made of. */
@NgModule({ imports: pieces, exports: pieces })
export class HubUiModule {}
