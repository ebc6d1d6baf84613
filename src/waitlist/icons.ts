export {
  addCircleOutline,
  backspaceOutline,
  calendarOutline,
  caretDown,
  caretUp,
  chatbubbleEllipses,
  homeOutline,
  lockClosed,
  mail,
  notificationsOutline,
  power,
  reload,
  settingsOutline,
  timeOutline,
  tv,
} from 'ionicons/icons';
export { customAdult, customChild, customInfant, customQueue } from '#ui';
