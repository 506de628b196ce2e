import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreFile, type FileEntry, isNotFound } from '@/core/services/file';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import type { AddonModQuizQuestionAnswers } from '../quiz-offline';

/** What is worth keeping of answers that the site doesn't take: the essays. All others are soon given again. */
export interface AddonModQuizEssays {
  texts: unknown[];
  /** Where their files wait. */
  folders: string[];
}

/** @param answers By slot. */
export async function findEssays(
  answers: Record<number, AddonModQuizQuestionAnswers>,
  cmId: number,
  siteId: string,
): Promise<AddonModQuizEssays> {
  const essays = Object.entries(answers).filter(
    ([, { answers: given }]) => 'answerformat' in given || 'attachments' in given,
  );
  const parent = CoreQuestion.getQuestionFolder('essay', ADDON_MOD_QUIZ_COMPONENT, '', siteId);
  const folders = await CoreFile.getDirectoryContents(parent).catch((error: unknown): FileEntry[] => {
    if (isNotFound(error)) return [];
    throw error;
  });
  return {
    texts: essays.map(([, { answers: given }]) => given['answer']),
    // Between the id of the course module and the slot, the names also hold the number that the teacher has given the
    // question. It may not be known any more.
    folders: folders
      .filter(({ name }) => essays.some(([slot]) => name.startsWith(`${cmId}_`) && name.endsWith(`_${slot}`)))
      .map(({ fullPath }) => fullPath),
  };
}
