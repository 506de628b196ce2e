import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import * as errors from './text-utils/errors';
import * as files from './text-utils/files';
import * as html from './text-utils/html';
import * as numbers from './text-utils/numbers';
import * as stored from './text-utils/stored';
import * as texts from './text-utils/texts';
import { viewText } from './text-utils/view-text';

export type { CoreCleanTagsOptions } from './text-utils/html';
export type { CoreTextViewerOptions } from './text-utils/view-text';

/** The formats of texts, with the numbers that web services use. */
export enum CoreTextFormat {
  FORMAT_HTML = 1,
}

export const DEFAULT_TEXT_FORMAT = CoreTextFormat.FORMAT_HTML;

/** Functions for texts. They are in the files of `text-utils/`, which also have their comments. */
@Injectable({ providedIn: 'root' })
export class CoreTextUtilsProvider {
  // JSON and other stored values
  readonly parseJSON = stored.parseJSON;
  readonly unserialize = stored.unserialize;
  readonly treatDisabledFeatures = stored.treatDisabledFeatures;

  // Error messages
  readonly getErrorMessageFromError = errors.getErrorMessageFromError;
  readonly buildMessage = errors.buildMessage;
  readonly buildSeveralParagraphsMessage = errors.buildSeveralParagraphsMessage;
  readonly addTitleToError = errors.addTitleToError;
  readonly addTextToError = errors.addTextToError;

  // HTML
  readonly cleanTags = html.cleanTags;
  readonly removeTags = html.removeTags;
  readonly formatHtmlLines = html.formatHtmlLines;
  readonly escapeHTML = html.escapeHTML;
  readonly decodeHTML = html.decodeHTML;
  readonly decodeHTMLEntities = html.decodeHTML;
  readonly htmlIsBlank = html.htmlIsBlank;
  readonly hasHTMLTags = html.hasHTMLTags;
  readonly countWords = html.countWords;
  readonly highlightText = html.highlightText;

  // Plain texts
  readonly replaceNewLines = texts.replaceNewLines;
  readonly shortenText = texts.shortenText;
  readonly substrReplace = texts.substrReplace;
  readonly ucFirst = texts.ucFirst;
  readonly escapeForRegex = texts.escapeForRegex;
  readonly addEndingSlash = texts.addEndingSlash;
  readonly removeSpecialCharactersForFiles = texts.removeSpecialCharactersForFiles;
  readonly replaceArguments = texts.replaceArguments;
  readonly buildAddressURL = texts.buildAddressURL;
  readonly decodeURIComponent = texts.decodeURIComponent;
  readonly decodeURI = texts.decodeURI;
  readonly hasUnicodeData = texts.hasUnicodeData;

  // Numbers and sizes
  readonly bytesToSize = numbers.bytesToSize;
  readonly roundToDecimals = numbers.roundToDecimals;
  readonly twoDigits = numbers.twoDigits;

  // Files inside rich text
  readonly replacePluginfileUrls = files.replacePluginfileUrls;
  readonly restorePluginfileUrls = files.restorePluginfileUrls;
  readonly replaceDraftfileUrls = files.replaceDraftfileUrls;
  readonly restoreDraftfileUrls = files.restoreDraftfileUrls;

  readonly viewText = viewText;
}

export const CoreTextUtils = makeSingletonProxy(CoreTextUtilsProvider);
