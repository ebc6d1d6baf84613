export { memoryStorage } from './storage';
export { Person, plainText } from './people';
export { simulatedShell } from './shell';
export { line, menuItem, order, shop, stamp, user } from './records';
export { dialByNode, listeningPrinter, type Mark, printer, readJob, textOf } from './printers';
export { type DeviceOptions, deviceOn, type TestDevice } from './device';
export { databaseWith, type Prepared, projectWith, type TestProject } from './project';
export { picked, pictureFile, pretendedPictures } from './pictures';
