/*
 * Joins the class `CoreUtilsBrowsers`, which keeps the open in-app window as its state, and
 * modules of plain functions into one injectable service. A function that a listed module exports
 * is thereby called as a method of `CoreUtils`.
 */
import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreUtilsBrowsers } from './utils/browsers';
import * as countries from './utils/countries';
import * as errors from './utils/errors';
import * as files from './utils/files';
import * as lists from './utils/lists';
import * as numbers from './utils/numbers';
import * as promises from './utils/promises';
import * as values from './utils/values';

export { CoreUtilsOpenFileAction, type CoreUtilsOpenFileOptions } from './utils/browsers';
export type { CoreCountry } from './utils/countries';
export type { CoreTreeNode } from './utils/lists';

/** General functions. They are in the files of `utils/`, which also have their comments. */
@Injectable({ providedIn: 'root' })
export class CoreUtilsProvider extends joinParts(() => [
  CoreUtilsBrowsers,
  promises,
  values,
  numbers,
  lists,
  files,
  countries,
  errors,
]) {}

/**
 * Gets the class and not an instance, so importing this file doesn't need a finished injector
 * here.
 */
export const CoreUtils = makeSingletonProxy(CoreUtilsProvider);
