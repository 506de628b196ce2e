/*
 * Deletes files from a user's draft area, looking up each by a key built from the area, its folder
 * and its name.
 */
import { draftArea } from '../data/files';
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, recordOf, text } from '../parameters';

export const files: SiteFunctions = {
  core_files_delete_draft_files: siteFunction(
    { draftitemid: int, files: listOf(recordOf({ filepath: text, filename: text })) },
    ({ draftitemid, files: unwanted }, { site, user }) => {
      // The leading slash of the path is dropped: "/a/" and "b.txt" give "a/b.txt" within the
      // area.
      unwanted.forEach(({ filepath, filename }) =>
        site.files.delete(`${draftArea(user, draftitemid)}${filepath.slice(1)}${filename}`),
      );
      return { parentpaths: unwanted.map(({ filepath }) => filepath), warnings: [] };
    },
  ),
};
