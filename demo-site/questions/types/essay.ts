/*
 * Builds essay questions, whose texts and files get no automatic mark. The options become settings
 * in string form and also steer the HTML, which has a text field, a file area or both. One word
 * count decides whether an answer is complete and whether the form shows an error.
 */
import type { CoreQuestionSettings } from '@/core/features/question/types';
import { escape } from '../../escape';
import type { SiteQuestion } from '../question-type';

type Format = 'editor' | 'plain' | 'monospaced' | 'noinline';

interface EssayOptions {
  format?: Format;
  /** Maximum number of files. -1 for no limit. */
  attachments?: number;
  attachmentsRequired?: number;
  maxWords?: number;
}

/**
 * Tags become spaces before the text is split, so that the last word of one paragraph and the
 * first of the next count as 2 words, not 1. An empty text gives 0.
 */
const wordsOf = (text: string): number =>
  text
    .replace(/<[^>]*>/g, ' ')
    .split(/\s+/)
    .filter((word) => word).length;

/** A question for a long text, files or both. */
export const essay = (
  text: string,
  { format = 'editor', attachments = 0, attachmentsRequired = 0, maxWords = 0 }: EssayOptions = {},
): SiteQuestion => {
  const settings: CoreQuestionSettings = {
    responseformat: format,
    attachments: String(attachments),
    attachmentsrequired: String(attachmentsRequired),
    responserequired: '1',
    minwordlimit: '0',
    maxwordlimit: String(maxWords),
    filetypeslist: [],
  };
  const isPlain = format === 'plain' || format === 'monospaced';
  return {
    type: 'essay',
    behaviour: 'manualgraded',
    settings,
    hasFiles: attachments !== 0,
    // Null means that the mark isn't known, whereas 0 would be the mark for a wrong answer.
    mark: () => null,
    isAnswered: ({ answer }) => !!answer?.trim(),
    // A maxWords of 0 means no limit. With a limit of 5, an answer of six words is answered but
    // not complete.
    isComplete: ({ answer = '' }) => !!answer.trim() && (!maxWords || wordsOf(answer) <= maxWords),
    render: (view) => {
      const answer = view.answers['answer'] ?? '';
      const words = wordsOf(answer);
      const name = view.name('answer');
      const type = `qtype_essay_${format}`;
      // Plain text is escaped before its line breaks become tags, as the other order would escape
      // these tags too. An editor answer already is HTML, so the read-only view shows it
      // unchanged.
      const field = view.isReadOnly
        ? `<div class="${type} qtype_essay_response readonly">${isPlain ? escape(answer).replaceAll('\n', '<br>') : answer}</div>${maxWords ? `<p>Word count: ${words}</p>` : ''}`
        : `<div><textarea id="${name}_id" name="${name}" class="${type} qtype_essay_response" rows="10">${escape(answer)}</textarea></div>` +
          `<input type="hidden" name="${view.name('answerformat')}" value="${isPlain ? 2 : 1}">`;
      const error =
        maxWords && words > maxWords && !view.isReadOnly
          ? `<div class="validationerror">The word limit for this question is ${maxWords} words, and you are attempting to submit ${words}.</div>`
          : '';
      // Every number except 0 brings up the file area, also -1.
      const files =
        !attachments || view.isReadOnly
          ? ''
          : `<div class="attachments"><input type="hidden" name="${view.name('attachments')}" value="${view.answers['attachments'] ?? ''}">` +
            `<div id="filemanager-${view.usage}-${view.slot}" class="filemanager"></div><object type="text/html" data="/files.php?maxbytes=1048576&amp;areamaxbytes=-1"></object></div>`;
      return `<div class="qtext"><p>${text}</p></div><div class="ablock"><div class="answer">${format === 'noinline' ? '' : field}</div>${files}${error}</div>`;
    },
  };
};
