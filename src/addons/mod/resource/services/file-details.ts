/*
 * Finds out which details of a file the site wants shown, and turns them into one line such as
 * size, type and date. `getModuleOptions` reads the options from the module itself when it has
 * `customdata`, and otherwise asks for the resource and, if needed, works out the details from the
 * module's files. `getAfterLinkDetails` builds the text from that result, so a detail appears only
 * if its option is on and a value is known.
 */
import { CoreConstants } from '@/core/constants';
import { readDisplayOptions } from '@/core/features/course/classes/display-options';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '@/core/features/course/types';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import type { AddonModResourceDisplayOptions, AddonModResourceFileDetails } from '../types';
import { AddonModResource } from './resource';

/** A file that was changed so soon after its upload, in seconds, counts as uploaded only. */
const UPLOAD_TIME = 5 * CoreConstants.SECONDS_MINUTE;

type Options = Partial<AddonModResourceDisplayOptions>;

/** What the site wants to be told of a file, and these details. */
export async function getModuleOptions(module: CoreCourseModuleData, courseId: number): Promise<Options> {
  // An empty string or `null` also ends up in this branch; only a missing member leads to the
  // request below. Details aren't worked out from the contents here, so without `filedetails` in
  // the options the line of text stays empty.
  if (module.customdata !== undefined) {
    // newer sites send all options in this member
    const data = CoreTextUtils.parseJSON<{ displayoptions?: string } | string | null>(module.customdata, '');
    // The parsed value may be an object that holds the options or the text of the options itself.
    // Anything else, such as `null` or a number, is passed on as undefined.
    const text = data && typeof data === 'object' ? data.displayoptions : data;
    return readDisplayOptions(typeof text === 'string' ? text : undefined);
  }

  const { displayoptions } = await AddonModResource.getResourceData(courseId, module.id);
  const options = readDisplayOptions<AddonModResourceDisplayOptions>(displayoptions);
  // Details that the site has sent take precedence over those worked out here, and without
  // contents there is nothing to work them out from.
  if (!module.contents?.length || options.filedetails) return options;
  return { ...options, filedetails: describeFiles(module.contents, options) };
}

/** The same as a line of text. */
export async function getAfterLinkDetails(module: CoreCourseModuleData, courseId: number): Promise<string> {
  const { filedetails, showsize, showtype, showdate } = await getModuleOptions(module, courseId);
  if (!filedetails) return '';

  const { size, type, extension, mimetype, modifieddate, uploadeddate } = filedetails;
  const details: (string | undefined)[] = [];
  if (CoreUtils.isTrueOrOne(showsize) && size) details.push(CoreTextUtils.bytesToSize(size, 1));
  // The most specific name wins: the extension, then the description of the mimetype, then the
  // ready-made type. Details from `describeFiles` have only the last of these.
  if (CoreUtils.isTrueOrOne(showtype))
    details.push(extension || (mimetype ? CoreMimetypeUtils.getMimetypeDescription(mimetype) : type));
  // One date at most is shown: `formatDate` gives undefined for a missing or zero time, and only
  // then is the upload date tried.
  if (CoreUtils.isTrueOrOne(showdate))
    details.push(formatDate('modifieddate', modifieddate) ?? formatDate('uploadeddate', uploadeddate));
  return details.filter((detail) => detail).join(' · ');
}

function describeFiles(
  files: CoreCourseModuleContentFile[],
  { showsize, showtype, showdate }: Options,
): AddonModResourceFileDetails {
  // Type and dates describe the first file, while the size covers all of them, a file without a
  // size counting as 0.
  const [mainFile] = files;
  const { timecreated = 0, timemodified = 0 } = mainFile;
  // Spreading `false` adds no member, so an option that is off leaves its detail out altogether.
  // With a creation time of 1000, a change at 1300 gives `uploadeddate: 1000`, and one at 1301
  // gives `modifieddate: 1301`.
  return {
    ...(CoreUtils.isTrueOrOne(showsize) && { size: files.reduce((sum, { filesize = 0 }) => sum + filesize, 0) }),
    ...(CoreUtils.isTrueOrOne(showtype) && { type: CoreMimetypeUtils.getMimetypeDescription(mainFile) }),
    ...(CoreUtils.isTrueOrOne(showdate) &&
      (timemodified > timecreated + UPLOAD_TIME ? { modifieddate: timemodified } : { uploadeddate: timecreated })),
  };
}

function formatDate(name: 'modifieddate' | 'uploadeddate', seconds?: number): string | undefined {
  if (!seconds) return undefined;
  // The site counts in seconds, `userDate` in milliseconds.
  const $a = CoreTimeUtils.userDate(seconds * 1000, 'core.strftimedatetimeshort');
  return Translate.instant(`addon.mod_resource.${name}`, { $a });
}
