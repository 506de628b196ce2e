/*
 * Connects questions to the file store of the site: saved files lie in one area for each user and
 * answer, and changes are made in a draft copy that later replaces them.
 */
import { TOKEN_FILE_PATH } from '@/protocol';
import { draftArea } from '../data/files';
import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import type { QuestionPlace } from './attempt';

/** The place for the files of a user's questions. */
export function placeFor(site: DemoSite, user: SiteUser): QuestionPlace {
  const { files } = site;
  const fileUrl = (path: string): string => site.url + TOKEN_FILE_PATH + path;
  const areaOf = (answer: number): string => `/${user.id}/question/response_attachments/${answer}/`;
  let drafts = 0;
  return {
    fileUrl,
    answerFiles: (answer) => files.list(areaOf(answer)).map(({ path }) => files.describe(path, fileUrl)),
    openDraft: (answer) => {
      // The counter is shared by all answers of this place: if answer 12 is opened first and then
      // 13, the ids are 12001 and 13002.
      const draftId = answer * 1000 + ++drafts;
      // Cutting off the area keeps the rest of the path the same in the draft.
      for (const { path, content } of files.list(areaOf(answer)))
        files.add(draftArea(user, draftId) + path.slice(areaOf(answer).length), content);
      return draftId;
    },
    takeDraft: (draftId, answer) => void files.takeDraft(user, draftId, areaOf(answer)),
  };
}
