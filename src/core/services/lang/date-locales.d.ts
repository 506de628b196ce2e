/**
 * Gives the locale files of moment the type any, so importing them compiles.
 */
declare module 'moment/locale/*';
