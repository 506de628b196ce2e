/**
 * Types of stored files that may be opened as a page of their own: what browsers show and what cannot hold a script. Anything else would
 * run with the app's rights.
 */
export const SHOWN_TYPES = /^(application\/pdf|text\/plain|audio\/.+|video\/.+|image\/(?!svg).+)$/;
