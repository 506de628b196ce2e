import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import * as errors from './text-utils/errors';
import * as files from './text-utils/files';
import * as html from './text-utils/html';
import * as numbers from './text-utils/numbers';
import * as stored from './text-utils/stored';
import * as texts from './text-utils/texts';
import { viewText } from './text-utils/view-text';

/** The formats of texts, with the numbers that web services use. */
export enum CoreTextFormat {
  FORMAT_HTML = 1,
  FORMAT_PLAIN = 2,
}

export const DEFAULT_TEXT_FORMAT = CoreTextFormat.FORMAT_HTML;

/** Functions for texts. They are in the files of `text-utils/`, which also have their comments. */
@Injectable({ providedIn: 'root' })
export class CoreTextUtilsProvider extends joinParts(() => [stored, errors, html, texts, numbers, files]) {
  readonly decodeHTMLEntities = html.decodeHTML;

  readonly viewText = viewText;
}

export const CoreTextUtils = makeSingletonProxy(CoreTextUtilsProvider);
