import { LocationStrategy } from '@angular/common';
import { inject, NgModule, provideAppInitializer, provideZoneChangeDetection } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { RouteReuseStrategy } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonMenu } from '@ionic/angular/ion-menu';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';
import { BackSteps } from '#ui';
import { AppRoutingModule } from './app-routing.module';
import { AppComponent } from './app.component';
import { DeviceLock } from './device-lock';
import { GlobalVarService } from './global-var.service';
import { resumeCardPayments } from './root/resume-card-payments';
import { loadDeveloperTools } from './side-menu/developer-tools';
import { loadOrderPrinter, type OrderPrinterLoader } from './order-printer';
import { DrawerComponent } from './side-menu/drawer.component';

@NgModule({
  declarations: [AppComponent],
  imports: [BrowserModule, IonApp, IonMenu, IonRouterOutlet, DrawerComponent, AppRoutingModule],
  providers: [
    provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true }),
    provideIonicAngular({ mode: 'ios', backButtonText: '', toggleOnOffLabels: true, hardwareBackButton: true }),
    { provide: LocationStrategy, useClass: BackSteps },
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    { provide: loadDeveloperTools, useValue: () => import('#menu/developer-tools').then(m => m.DeveloperToolsService) },
    { provide: loadOrderPrinter, useValue: (() => import('#printing').then(m => m.PrinterService)) satisfies OrderPrinterLoader },
    provideAppInitializer(() => inject(GlobalVarService).ready),
    provideAppInitializer(() => inject(DeviceLock).ready),
    provideAppInitializer(resumeCardPayments),
  ],
  bootstrap: [AppComponent],
})
export class AppModule {}
