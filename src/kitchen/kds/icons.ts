export {
  alarm,
  arrowDown,
  arrowForward,
  arrowUndoCircle,
  caretDown,
  cloudOffline,
  home,
  options,
  refresh,
  resize,
  settings,
  stopwatchOutline,
} from 'ionicons/icons';
