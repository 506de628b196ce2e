import { TOKEN_FILE_PATH } from '@/protocol';
import { draftArea } from '../data/files';
import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import type { QuestionPlace } from './attempt';

/** The place for the files of a user's questions. */
export function placeFor(site: DemoSite, user: SiteUser): QuestionPlace {
  const fileUrl = (path: string): string => site.url + TOKEN_FILE_PATH + path;
  return {
    fileUrl,
    draftFiles: (draftId) =>
      site.files.list(draftArea(user, draftId)).map(({ path }) => site.files.describe(path, fileUrl)),
  };
}
