import {
  chatbubble,
  closeOutline,
  documents,
  ellipsisHorizontal,
  keypad,
  map,
  peopleOutline,
  readerOutline,
  stopwatch,
} from 'ionicons/icons';

export const cardIcons = { chatbubble, closeOutline, documents, ellipsisHorizontal, keypad, map, peopleOutline, readerOutline, stopwatch };
