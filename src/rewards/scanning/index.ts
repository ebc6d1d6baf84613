export { BarcodeScanService, type ScanFailure } from './barcode-scan.service';
export { ScanChoiceComponent } from './scan-choice.component';
