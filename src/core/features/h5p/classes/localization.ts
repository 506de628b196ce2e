/*
 * Collects the translated texts for the player in one object, from a fixed list of keys. A new
 * text needs its key in that list as well as a translation.
 */
import { Translate } from '@/core/singletons';

/** The texts that the player shows. */
const KEYS = [
  'confirmDialogHeader', 'confirmDialogBody', 'cancelLabel', 'confirmLabel', 'reuse', 'copyrights', 'embed', 'reuseDescription',
  'copyrightsDescription', 'embedDescription', 'h5pDescription', 'offlineDialogHeader', 'offlineDialogBody', 'offlineDialogRetryMessage',
  'offlineDialogRetryButtonLabel', 'offlineSuccessfulSubmit', 'fullscreen', 'disableFullscreen', 'contentChanged', 'startingOver',
  'copyrightInformation', 'close', 'reuseContent', 'contentCopied', 'hideAdvanced', 'showAdvanced', 'advancedHelp', 'thumbnail', 'contentType',
  'title', 'author', 'year', 'source', 'changes', 'license', 'licenseExtras', 'licenseU', 'licenseCCBY', 'licenseCCBYSA', 'licenseCCBYND',
  'licenseCCBYNC', 'licenseCCBYNCSA', 'licenseCCBYNCND', 'licenseCC10', 'licenseCC20', 'licenseCC25', 'licenseCC30', 'licenseCC40', 'licenseGPL',
  'licenseV1', 'licenseV2', 'licenseV3', 'licenseC', 'licenseCC010', 'licensePD', 'licensePDM', 'download', 'downloadDescription', 'size',
  'width', 'noCopyrights', 'by', 'showMore', 'showLess', 'subLevel', 'connectionLost', 'connectionReestablished', 'resubmitScores',
];

export function getH5PTexts(): Record<string, string> {
  // The translation is looked up in lower case, but the result keeps the key as written:
  // "licenseCCBYSA" is read from "core.h5p.licenseccbysa" and returned under "licenseCCBYSA". The
  // texts are fetched anew on each call.
  return Object.fromEntries(KEYS.map((key) => [key, Translate.instant(`core.h5p.${key.toLowerCase()}`)]));
}
