/** Decoders for Ogg and WebM, behind an element that behaves as an audio or video element does. */
declare module 'ogv' {
  export const OGVLoader: { base: string };
  export const OGVPlayer: new (options?: object) => HTMLVideoElement;
}
