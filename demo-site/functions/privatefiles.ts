/*
 * Lets users browse files as a tree of courses, activities and folders, and manages their private
 * files. A request without a component lists courses or the activities of one course; a request
 * with one lists a folder, and the entries returned carry the values for the next request. Folders
 * aren't stored: they are derived from the paths of the files in site.files. Uploads arrive in a
 * draft area and are moved to the private area once they fit the quota.
 */
import type { AddonPrivateFilesInfo, AddonPrivateFilesWSFile } from '@/addons/privatefiles/types';
import { isEnrolled, teaches } from '../course-access';
import { contentArea } from '../data/course-files';
import type { SiteModule } from '../data/courses';
import { draftArea } from '../data/files';
import { privateArea, USER_QUOTA } from '../data/private-files';
import type { SiteUser } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, optional, text } from '../parameters';
import { invalidParameter, SiteRefusal } from '../refusal';

/** The context ids of courses begin here. Those of activities and users are equal to their ids. */
const COURSES = 1_000_000;

export const privatefiles: SiteFunctions = {
  core_files_get_files: siteFunction(
    {
      contextid: int,
      component: text,
      filearea: text,
      itemid: int,
      filepath: text,
      filename: text,
      contextlevel: optional(text),
      instanceid: optional(int),
    },
    ({ contextid, component, filearea, itemid, filepath, contextlevel, instanceid }, context) => {
      // A contextid of -1 together with the level "user" means that instanceid tells whose files
      // are wanted. If that is missing too, the id becomes 0.
      const id = contextid === -1 && contextlevel === 'user' ? (instanceid ?? 0) : contextid;
      // The component decides between the two kinds of listing. An empty path means the top
      // folder, since listArea expects a leading slash.
      const files = component
        ? listArea({ id, component, filearea, itemid }, filepath || '/', context)
        : listContexts(id, context);
      return { parents: [], files };
    },
  ),

  core_user_get_private_files_info: siteFunction(
    { userid: int },
    ({ userid }, { site, user }): AddonPrivateFilesInfo => {
      if (userid !== user.id && !user.isAdmin)
        throw new SiteRefusal('nopermissions', 'Sorry, but you do not currently have permissions to do that.');
      // The area is that of the requested user, who can differ from the caller if an admin asks.
      const area = privateArea({ id: userid });
      const files = site.files.list(area);
      const filesize = usedBy(files.map(({ content }) => content));
      // Folders are counted from the paths of the files, so a folder counts if a file lies
      // directly in it. Files a/x.txt, a/y.txt and z.txt give one folder: the set merges the two
      // a/ entries, and the top folder is filtered out.
      return {
        filecount: files.length,
        foldercount: new Set(
          files.map(({ path }) => path.slice(0, path.lastIndexOf('/') + 1)).filter((folder) => folder !== area),
        ).size,
        filesize,
        filesizewithoutreferences: filesize,
      };
    },
  ),

  core_user_add_user_private_files: siteFunction({ draftid: int }, ({ draftid }, { site, user }) => {
    const draft = draftArea(user, draftid);
    const uploads = site.files.list(draft);
    const area = privateArea(user);
    // An unknown draft and an empty one look the same here, as both have no files.
    if (!uploads.length) throw invalidParameter('there is no such draft');
    // Counts the uploads together with what is already stored; reaching the quota exactly is
    // allowed. The check comes before the first file is moved, so a refusal leaves both areas as
    // they were.
    if (usedBy([...uploads, ...site.files.list(area)].map(({ content }) => content)) > USER_QUOTA) {
      throw new SiteRefusal('userquotalimit', 'The user has reached their file quota limit.', 'file_exception');
    }
    // Moves the files one by one, keeping their subfolders by replacing only the draft's prefix.
    // Each file is added before its draft copy is deleted, and the next search for a free path
    // already sees it.
    for (const { path, content } of uploads) {
      site.files.add(
        freePath(area + path.slice(draft.length), (taken) => !!site.files.get(taken)),
        content,
      );
      site.files.delete(path);
    }
    return null;
  }),
};

/**
 * The sum is in bytes, and 0 for an empty list because of the initial value.
 */
const usedBy = (contents: Blob[]): number => contents.reduce((sum, { size }) => sum + size, 0);

/** A path that isn't used yet, as the site doesn't replace a file with the same name. */
function freePath(path: string, isTaken: (path: string) => boolean): string {
  // The number goes before the extension and is always added to the original path: if notes.pdf is
  // taken, the next tries are "notes (1).pdf" and "notes (2).pdf", not "notes (1) (2).pdf".
  const dot = path.lastIndexOf('.');
  let free = path;
  for (let count = 1; isTaken(free); count++) free = `${path.slice(0, dot)} (${count})${path.slice(dot)}`;
  return free;
}

/** Lists a folder in the files of an activity or a user. */
function listArea(
  { id, component, filearea, itemid }: { id: number; component: string; filearea: string; itemid: number },
  folder: string,
  context: CallContext,
): AddonPrivateFilesWSFile[] {
  const { site, user, fileUrl } = context;
  const isPrivate = component === 'user' && filearea === 'private';
  // The id means different things: for private files it is a user and must be the caller,
  // otherwise it is a module whose course the caller must be able to enter.
  if (isPrivate ? id !== user.id : !canEnter(site.module(id).module, context)) {
    throw new SiteRefusal(
      'nopermissions',
      'Sorry, but you do not currently have permissions to do that (Browse files).',
    );
  }

  const area = isPrivate ? privateArea({ id }) : contentArea(site.module(id).module);
  // The area ends with a slash and the folder begins with one, so one of them is dropped:
  // "/week1/" becomes the area followed by "week1/".
  const start = area + folder.slice(1);
  // A set, because a subfolder turns up once for every file below it but must be listed once.
  const folders = new Set<string>();
  const place = { contextid: id, component, filearea, itemid };
  const files: AddonPrivateFilesWSFile[] = [];
  for (const { path } of site.files.list(start)) {
    // Only the first part after the folder matters. "week1/a.pdf" leaves a rest, so week1 is noted
    // as a subfolder, however deep the file lies; "b.pdf" leaves none and is a file of this
    // folder.
    const [name, ...rest] = path.slice(start.length).split('/');
    if (rest.length) folders.add(name);
    else files.push({ ...place, ...describe(path, context), filepath: folder, isdir: false, url: fileUrl(path) });
  }
  // Subfolders come before files. Their filepath is their own path with a slash at the end, such
  // as "/week1/", which can be sent back as it is to open them.
  return [
    ...[...folders].map((name) => ({ ...place, filepath: `${folder}${name}/`, filename: name, isdir: true, url: '' })),
    ...files,
  ];
}

function describe(
  path: string,
  { site, fileUrl }: CallContext,
): Pick<AddonPrivateFilesWSFile, 'filename' | 'filesize' | 'timemodified'> {
  // Just these three values are passed on, as listArea sets the location, isdir and url itself.
  const { filename, filesize, timemodified } = site.files.describe(path, fileUrl);
  return { filename, filesize, timemodified };
}

/** Lists the user's courses, or the activities with files in one of them. */
function listContexts(id: number, context: CallContext): AddonPrivateFilesWSFile[] {
  const { site, user } = context;
  const place = { filepath: '', isdir: true, url: '' };
  // An id of 0 is the top of the tree. Each course is listed with a shifted id, so course 5
  // becomes 1000005 and can't be confused with an activity whose id is 5.
  if (!id) {
    return site.courses
      .filter((course) => mayEnter(user, course))
      .map((course) => ({
        ...place,
        contextid: COURSES + course.id,
        component: null,
        filearea: null,
        itemid: null,
        filename: course.fullname,
      }));
  }

  // Undoes the shift, so 1000005 finds course 5 again. A course that doesn't exist and one that
  // the user may not enter give the same refusal.
  const course = site.courses.find((candidate) => candidate.id === id - COURSES && mayEnter(user, candidate));
  if (!course)
    throw new SiteRefusal(
      'nopermissions',
      'Sorry, but you do not currently have permissions to do that (Browse files).',
    );
  // Activities without files are left out. The others get the module's own id, a component and the
  // path "/", so opening one leads to listArea.
  return course.sections
    .flatMap(({ modules }) => modules)
    .filter((module) => site.files.list(contentArea(module)).length)
    .map((module) => ({
      ...place,
      contextid: module.id,
      component: `mod_${module.modname}`,
      filearea: 'content',
      itemid: 0,
      filepath: '/',
      filename: module.name,
    }));
}

/**
 * Either role is enough, so teachers needn't be enrolled as well.
 */
const mayEnter = (user: SiteUser, course: CallContext['site']['courses'][number]): boolean =>
  teaches(user, course) || isEnrolled(user, course);

/**
 * The course is looked up through the module's id, because callers only have the module at hand.
 */
const canEnter = ({ id }: SiteModule, { site, user }: CallContext): boolean => mayEnter(user, site.module(id).course);
