/*
 * Gathers the Ionic controls, pipes and directives that screens share into one list, which an
 * NgModule both imports and exports, so a component that names UiModule among its imports can use
 * them all in its template. Loading it also registers the everyday icons, as a side effect. The
 * empty state and the modal header are on the list themselves, and therefore import their Ionic
 * parts directly instead of through UiModule.
 */
import { CommonModule } from '@angular/common';
import { NgModule } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonNote } from '@ionic/angular/ion-note';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonText } from '@ionic/angular/ion-text';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import {
  CatgoryPipe,
  ComboNumPipe,
  DateAgoPipe,
  LongPressDirective,
  MatchPF,
  MatchPipe,
  OrderByPF,
  OrderByPipe,
  PictureDirective,
  PricePipe,
  SafePipe,
  TableMatchPipe,
  useIcons,
} from '..';
import { EmptyStateComponent } from '../empty-state';
import * as everydayIcons from './everyday-icons';
import { ModalHeaderComponent } from './modal-header.component';
import { WordlessDirective } from './wordless.directive';

// The namespace import hands over each export of the icon file, so an icon added there needs no
// change here.
useIcons(everydayIcons);

/**
 * The module declares nothing, so an entry has to be standalone or a module itself. One that was
 * imported but not exported would stay unknown to the screens' templates. WordlessDirective
 * matches the bare tags `ion-icon` and `ion-spinner`, and so works in a template that never names
 * it; a component that imports IonIcon alone has to set `aria-hidden` itself, as the modal header
 * does.
 */
const everyday = [
  CommonModule,
  FormsModule,
  EmptyStateComponent,
  ModalHeaderComponent,
  IonBackButton,
  IonBadge,
  IonButton,
  IonButtons,
  IonCheckbox,
  IonChip,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonInput,
  IonItem,
  IonLabel,
  IonList,
  IonListHeader,
  IonNote,
  IonRadio,
  IonRadioGroup,
  IonSegment,
  IonSegmentButton,
  IonSkeletonText,
  IonSpinner,
  IonText,
  IonTextarea,
  IonTitle,
  IonToggle,
  IonToolbar,
  CatgoryPipe,
  ComboNumPipe,
  DateAgoPipe,
  LongPressDirective,
  MatchPF,
  MatchPipe,
  OrderByPF,
  OrderByPipe,
  PictureDirective,
  PricePipe,
  SafePipe,
  TableMatchPipe,
  WordlessDirective,
];

/**
 * What nearly every screen needs, for screens that load on first use. A rarer or heavier control is imported by the
 * screen that has it, from its own entry point: `import { IonSelect } from '@ionic/angular/ion-select'`.
 */
@NgModule({ imports: everyday, exports: everyday })
export class UiModule {}
