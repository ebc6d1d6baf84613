export { type FilePicker, takeFiles } from './file-picker';
export { type Dragged, followDrag, moveWithin } from './move-within';
export { isOn, switchBack, type Switched } from './switched';
