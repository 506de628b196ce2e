import { toAnswerText } from '@/core/features/course/classes/answer-text';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

type Texts = Record<string, string | undefined>;

interface Choice {
  id: string;
  description?: Texts;
}

/** As H5P tells what somebody has answered, and how well. */
interface Statement {
  object?: {
    definition?: { name?: Texts; description?: Texts; choices?: Choice[]; source?: Choice[]; target?: Choice[] };
  };
  result?: { response?: string; score?: { raw?: number; max?: number } };
}

/** What was answered in a content, each with its question, and the marks. */
export function getResultTexts(json: string): string[] {
  return CoreTextUtils.parseJSON<Statement[]>(json, []).flatMap(({ object, result }) => {
    const { name, description, choices, source, target } = object?.definition ?? {};
    const answer = result?.response && sayResponse(result.response, choices ?? source, target ?? choices);
    const { raw, max } = result?.score ?? {};
    const marks =
      raw === undefined || max === undefined
        ? ''
        : Translate.instant('addon.mod_h5pactivity.score_out_of', { $a: { rawscore: raw, maxscore: max } });
    const text = [answer, marks && (answer ? `(${marks})` : marks)].filter((part) => !!part).join(' ');
    const question = textOf(description) || textOf(name);
    return text ? [question ? toAnswerText(question, text) : text] : [];
  });
}

/**
 * An answer in words. In the response, "2[,]0" stands for the choices with these ids, and "0[.]1" for a pair. Anything
 * that is no id is a text that the user has typed.
 */
function sayResponse(response: string, choices: Choice[] = [], partners: Choice[] = []): string {
  const say = (id: string, list: Choice[]): string =>
    textOf(list.find((choice) => choice.id === id)?.description) || id;
  return response
    .split('[,]')
    .map((part) => {
      const [first, ...others] = part.split('[.]');
      return [say(first, choices), ...others.map((id) => say(id, partners))].join(' – ');
    })
    .join(', ');
}

const textOf = (texts: Texts = {}): string =>
  CoreTextUtils.cleanTags(Object.values(texts).find((text) => !!text)).trim();
