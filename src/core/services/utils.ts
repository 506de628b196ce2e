import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreUtilsBrowsers } from './utils/browsers';
import * as countries from './utils/countries';
import * as errors from './utils/errors';
import * as files from './utils/files';
import * as lists from './utils/lists';
import * as numbers from './utils/numbers';
import * as promises from './utils/promises';
import * as values from './utils/values';

export {
  CoreUtilsOpenFileAction,
  type CoreUtilsOpenFileOptions,
  type CoreUtilsOpenInBrowserOptions,
} from './utils/browsers';
export type { CoreCountry } from './utils/countries';
export type { CoreMenuOption, CoreTreeNode } from './utils/lists';
export type { CoreCancellablePromise, CoreOrderedPromise } from './utils/promises';

/** General functions. They are in the files of `utils/`, which also have their comments. */
@Injectable({ providedIn: 'root' })
export class CoreUtilsProvider extends CoreUtilsBrowsers {
  // Promises and timing
  readonly ignoreErrors = promises.ignoreErrors;
  readonly allPromises = promises.allPromises;
  readonly allPromisesIgnoringErrors = promises.allPromisesIgnoringErrors;
  readonly promiseWorks = promises.promiseWorks;
  readonly promiseFails = promises.promiseFails;
  readonly executeOrderedPromises = promises.executeOrderedPromises;
  readonly timeoutPromise = promises.timeoutPromise;
  readonly wait = promises.wait;
  readonly waitFor = promises.waitFor;
  readonly nextTick = promises.nextTick;
  readonly nextTicks = promises.nextTicks;
  readonly debounce = promises.debounce;
  readonly throttle = promises.throttle;

  // Values
  readonly isTrueOrOne = values.isTrueOrOne;
  readonly isFalseOrZero = values.isFalseOrZero;
  readonly notNullOrUndefined = values.notNullOrUndefined;
  readonly clone = values.clone;
  readonly basicLeftCompare = values.basicLeftCompare;
  readonly sameAtKeyMissingIsBlank = values.sameAtKeyMissingIsBlank;
  readonly getUniqueId = values.getUniqueId;
  readonly enumKeys = values.enumKeys;
  readonly formatFloat = numbers.formatFloat;
  readonly unformatFloat = numbers.unformatFloat;

  // Objects and lists
  readonly objectToArray = lists.objectToArray;
  readonly objectToArrayOfObjects = lists.objectToArrayOfObjects;
  readonly objectToKeyValueMap = lists.objectToKeyValueMap;
  readonly objectToGetParams = lists.objectToGetParams;
  readonly arrayToObject = lists.arrayToObject;
  readonly arrayToObjectMultiple = lists.arrayToObjectMultiple;
  readonly sortAndStringify = lists.sortAndStringify;
  readonly sortValues = lists.sortValues;
  readonly uniqueArray = lists.uniqueArray;
  readonly mergeArraysWithoutDuplicates = lists.mergeArraysWithoutDuplicates;
  readonly filterByRegexp = lists.filterByRegexp;
  readonly indexOfRegexp = lists.indexOfRegexp;
  readonly formatTree = lists.formatTree;
  readonly makeMenuFromList = lists.makeMenuFromList;
  readonly filterEnabledSites = lists.filterEnabledSites;

  // Files and countries
  readonly hasRepeatedFilenames = files.hasRepeatedFilenames;
  readonly isFileEntry = files.isFileEntry;
  readonly getMimeTypeFromUrl = files.getMimeTypeFromUrl;
  readonly checkRedirect = files.checkRedirect;
  readonly getCountryName = countries.getCountryName;
  readonly getCountryListSorted = countries.getCountryListSorted;

  // Errors
  readonly isWebServiceError = errors.isWebServiceError;
  readonly isExpiredTokenError = errors.isExpiredTokenError;
  readonly addDataNotDownloadedError = errors.addDataNotDownloadedError;
  readonly logUnhandledError = errors.logUnhandledError;
}

export const CoreUtils = makeSingletonProxy(CoreUtilsProvider);
