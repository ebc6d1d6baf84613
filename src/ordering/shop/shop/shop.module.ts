import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { PictureDirective, useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { NoticeSlidesComponent } from '../notice/notice-slides.component';
import { StaffBellComponent } from '../table-guest/bell.component';
import { TableOrdersButtonComponent } from '../table-guest/orders-button.component';
import * as shopIcons from './icons';
import { LazyPaneComponent } from './lazy-pane.component';
import { CategoryBarComponent } from './menu/category-bar.component';
import { MenuListComponent } from './menu/menu-list.component';
import { ShopPage } from './shop.page';
import { ShopSummaryComponent } from './summary/summary.component';
import { ShopTabBarComponent } from './tab-bar/tab-bar.component';

useIcons(shopIcons);

const routes: Routes = [
  { path: '', component: ShopPage },
  { path: 'detail/:name', loadChildren: () => import('../../cart/detail/detail.module').then(m => m.DetailPageModule) },
  { path: 'openinghours', loadChildren: () => import('../openinghours/openinghours.module').then(m => m.OpeninghoursPageModule) },
  { path: 'reviews', loadChildren: () => import('../reviews/reviews.module').then(m => m.ReviewsPageModule) },
  { path: 'thanksvisit', loadChildren: () => import('../../discovery/thanksvisit/thanksvisit.module').then(m => m.ThanksvisitPageModule) },
  { path: 'tableorder', loadChildren: () => import('../../discovery/tableorder/tableorder.module').then(m => m.TableorderPageModule) },
  { path: 'franchiselist', loadChildren: () => import('../franchiselist/franchiselist.module').then(m => m.FranchiselistPageModule) },
  { path: 'consentalert', loadChildren: () => import('../../cart/consentalert/consentalert.module').then(m => m.ConsentalertPageModule) },
  { path: 'notice', loadChildren: () => import('../notice/notice.module').then(m => m.NoticePageModule) },
];

/** A guest waits for this on a phone, so it takes the few controls that it needs and not the shared set. */
@NgModule({
  declarations: [ShopPage],
  imports: [
    RouterModule.forChild(routes),
    CategoryBarComponent,
    EmptyStateComponent,
    IonBackButton,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonToolbar,
    LazyPaneComponent,
    MenuListComponent,
    NoticeSlidesComponent,
    PictureDirective,
    ShopSummaryComponent,
    ShopTabBarComponent,
    StaffBellComponent,
    TableOrdersButtonComponent,
  ],
})
export class ShopPageModule {}
