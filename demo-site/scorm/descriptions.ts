/*
 * Turns packages and stored attempts into the records that the app receives. One function
 * describes the package as a whole, one a single part of it, and one the values of an attempt for
 * every part. The ids of parts come from partsOf(), so the part to launch and the parts with user
 * data are numbered alike. The zip file itself is only needed for its path and size here.
 */
import type { AddonModScormRecord, AddonModScormScoRecord, AddonModScormTrack } from '@/addons/mod/scorm/types';
import { contentArea } from '../data/course-files';
import type { SiteModule } from '../data/courses';
import { fullName, type SiteUser } from '../data/users';
import type { CallContext } from '../function';
import type { DemoSite } from '../site';
import { attemptsOf, packageName, packageOf, partsOf, type SitePart } from './attempts';
import { zipPackage } from './packages';

/** Packages and attempts in the form that the app gets. All values are texts. */

const SETTINGS: Partial<AddonModScormRecord> = {
  version: 'SCORM_1.2',
  protectpackagedownloads: false,
  timeopen: 0,
  timeclose: 0,
  maxattempt: 0,
  grademethod: 1,
  whatgrade: 0,
  maxgrade: 100,
  forcenewattempt: 0,
  lastattemptlock: false,
  forcecompleted: false,
  hidebrowse: false,
  hidetoc: 0,
  displaycoursestructure: true,
  displayattemptstatus: 1,
  skipview: 0,
  auto: false,
  autocommit: false,
  popup: 0,
  width: 100,
  height: 500,
  scormtype: 'local',
};

/** Members that don't depend on the settings of the activity. */
export function describePackage(module: SiteModule, { site, fileUrl }: CallContext): Partial<AddonModScormRecord> {
  const name = packageName(module);
  // A stored file only counts if its size is above 0. Otherwise the package is zipped and added
  // under this path.
  const path = contentArea(module) + name;
  // the file of the package is only created when the app needs it
  const file = site.files.get(path)?.content.size
    ? site.files.get(path)!
    : site.files.add(path, zipPackage(packageOf(module)));
  // The part to launch is the first one that has a page and is no asset, or 0 if there is none. In
  // 'walk.zip' with instance 7, the organization is 700, the map 701 is an asset and the heading
  // 702 has no page, so the result is 703.
  return {
    ...SETTINGS,
    packageurl: fileUrl(path),
    reference: name,
    packagesize: file.content.size,
    sha1hash: `${name}-${file.content.size}`,
    launch: partsOf(module).find(({ item }) => item?.launch && !item.isAsset)?.id ?? 0,
  };
}

export function describePart(
  { id, item, organization, parent, identifier, title }: SitePart,
  index: number,
): AddonModScormScoRecord {
  // An organization has no item and gets an empty scormtype. A heading has an item without a page
  // and becomes an 'asset'. Index 0 gives sortorder 1.
  return {
    id,
    organization,
    parent,
    identifier,
    title,
    launch: item?.launch ?? '',
    scormtype: !item ? '' : item.launch && !item.isAsset ? 'sco' : 'asset',
    sortorder: index + 1,
    extradata: item?.parameters ? [{ element: 'parameters', value: item.parameters }] : [],
  };
}

const toList = (values: Record<string, string>): AddonModScormTrack[] =>
  Object.entries(values).map(([element, value]) => ({ element, value }));

/** @param number Number of the attempt. 0 for the data with which a first attempt would start. */
export function describeUserData(module: SiteModule, number: number, user: SiteUser, site: DemoSite): object[] {
  // For number 0 this is at(-1), the last attempt, which the check of the number below discards. A
  // number beyond the last attempt gives undefined and so no stored values.
  const attempt = attemptsOf(site, user, module).at(number - 1);
  return partsOf(module).map(({ id, item }) => {
    const stored = Object.fromEntries((number > 0 && attempt?.get(id)) || []);
    const status = stored['cmi.core.lesson_status'] ?? '';
    const valueOf = (element: string, otherwise = ''): string => stored[element] ?? otherwise;
    // Without a status the part is new. If the last exit was 'suspend', as when a page is simply
    // left, it is resumed; after finish('') the entry is empty.
    const entry = !status ? 'ab-initio' : valueOf('cmi.core.exit') === 'suspend' ? 'resume' : '';
    // The comparison with undefined keeps a score of 0, which becomes the text '0' and is still
    // included below.
    const masteryScore = item?.masteryscore === undefined ? '' : String(item.masteryscore);
    const names = ['lesson_location', 'lesson_status', 'score.raw', 'score.max', 'score.min', 'exit'].map(
      (name) => `cmi.core.${name}`,
    );
    // In userdata, stored elements come last under their full names, next to short ones such as
    // score_raw. In defaultdata, elements read with valueOf() are present even if nothing is
    // stored, then with their fallback.
    return {
      scoid: id,
      userdata: toList({
        student_id: user.username,
        student_name: fullName(user),
        mode: 'normal',
        credit: 'credit',
        entry,
        status: status.replace('not attempted', 'notattempted'),
        score_raw: valueOf('cmi.core.score.raw'),
        total_time: valueOf('cmi.core.total_time', '00:00:00'),
        session_time: '00:00:00',
        isvisible: 'true',
        ...(item?.prerequisites && { prerequisites: item.prerequisites }),
        ...(masteryScore && { masteryscore: masteryScore }),
        ...stored,
      }),
      defaultdata: toList({
        'cmi.core.student_id': user.username,
        'cmi.core.student_name': fullName(user),
        'cmi.core.credit': 'credit',
        'cmi.core.entry': entry,
        'cmi.core.lesson_mode': 'normal',
        'cmi.launch_data': '',
        'cmi.student_data.mastery_score': masteryScore,
        'cmi.student_data.max_time_allowed': '',
        'cmi.student_data.time_limit_action': '',
        'cmi.core.total_time': valueOf('cmi.core.total_time', '00:00:00'),
        ...Object.fromEntries(
          [...names, 'cmi.suspend_data', 'cmi.comments', 'cmi.student_preference.language'].map((name) => [
            name,
            valueOf(name),
          ]),
        ),
        ...Object.fromEntries(
          ['audio', 'speed', 'text']
            .map((name) => `cmi.student_preference.${name}`)
            .map((name) => [name, valueOf(name, '0')]),
        ),
      }),
    };
  });
}
