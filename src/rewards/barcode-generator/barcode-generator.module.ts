import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BarcodeGeneratorPage } from './barcode-generator.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: BarcodeGeneratorPage }])] })
export class BarcodeGeneratorPageModule {}
