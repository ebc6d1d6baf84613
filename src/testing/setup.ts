import './browser-shims';
import '@angular/compiler';
