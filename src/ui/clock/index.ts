export { clockText, cookTimeText } from './cook-time';
export { CountdownDirective } from './countdown.directive';
export { type AtTime, LiveClassDirective, LiveTextDirective } from './live.directives';
export { RunningDay } from './running-day';
export { Ticker, ticking } from './ticker';
export { WrongClock } from './wrong-clock';
