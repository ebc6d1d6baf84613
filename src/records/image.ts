/** A picture in file storage. */
export interface ImageRef {
  /** Absent on copies, so that removing the copy never deletes the file that its source still shows. */
  path?: string;
  url: string;
  /** A stand-in that is shown faintly. */
  noimg?: boolean;
}

/** A picture with its thumbnail, as an upload returns them. */
export interface ImagePair {
  img: ImageRef;
  imgthumb: ImageRef;
}

/** The picture fields of a record that may have one. */
export interface Pictured {
  img?: ImageRef | null;
  imgthumb?: ImageRef | null;
}
