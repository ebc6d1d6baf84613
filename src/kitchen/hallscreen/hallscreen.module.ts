import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Hall serving list'),
  { path: 'viewdocket', loadChildren: () => import('../viewdocket/viewdocket.module').then(m => m.ViewdocketPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class HallscreenPageModule {}
