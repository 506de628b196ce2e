/**
 * MIME types of stored files that may be opened as a page: those that browsers can show and that can't contain scripts.
 * A script in another file would run with the rights of the app.
 */
export const SHOWN_TYPES = /^(application\/pdf|text\/plain|audio\/.+|video\/.+|image\/(?!svg).+)$/;
