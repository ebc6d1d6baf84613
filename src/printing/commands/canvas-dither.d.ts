declare module 'canvas-dither' {
  const dither: { atkinson<Image extends { width: number; height: number; data: Uint8ClampedArray }>(image: Image): Image };
  export default dither;
}
