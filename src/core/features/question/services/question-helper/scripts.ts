/*
 * Moves the scripts of a question from its HTML to `scriptsCode`, and parses the arguments of the
 * two known start calls into `initObjects` and `amdArgs`. For both, undefined means that no call
 * was found, and null that one was found but could not be parsed.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import type { CoreQuestionRecord } from '../../types';

const SCRIPT = /<script[^>]*>[\s\S]*?<\/script>/gm;
const FORMULA = /^<script[^>]+type="math\/tex/;

/** Takes the scripts out of a question, and reads what they would start its type with. Formulas stay. */
export function extractQuestionScripts(question: CoreQuestionRecord, usageId?: number): void {
  // A second run on the same question would empty these, as its scripts have already left the
  // HTML.
  Object.assign(question, { scriptsCode: '', initObjects: undefined, amdArgs: undefined });

  // The matches come from the HTML as it was at the start, so shortening it inside the loop skips
  // none.
  for (const [script] of question.html.matchAll(SCRIPT)) {
    if (FORMULA.test(script)) continue;
    question.scriptsCode += script;
    question.html = question.html.replace(script, () => '');

    const initObjects = readInitCall(script, question.type);
    const amdArgs = readModuleStart(script, question, usageId);
    // Null is stored too; only undefined leaves the result of an earlier script alone.
    if (initObjects !== undefined) question.initObjects = initObjects;
    if (amdArgs !== undefined) question.amdArgs = amdArgs;
  }
}

function readInitCall(script: string, type: string): Record<string, unknown> | null | undefined {
  const name = CoreTextUtils.escapeForRegex(type);
  const last = script.match(new RegExp(`K.qtype_${name}.init_question\\(.*?}\\);`, 'gm'))?.at(-1);
  if (!last) return undefined;
  return CoreTextUtils.parseJSON<Record<string, unknown> | null>(
    last.replace(`K.qtype_${type}.init_question(`, '').slice(0, -2),
    null,
  );
}

function readModuleStart(
  script: string,
  { type, slot }: CoreQuestionRecord,
  usageId?: number,
): unknown[] | null | undefined {
  // The lookahead checks the first argument, such as "q3" or "question-7-3" for slot 3 and usage
  // 7, without consuming it, so it stays in the list.
  const start = new RegExp(
    `require\\(\\[["']qtype_${CoreTextUtils.escapeForRegex(type)}/question["']\\],[^f]*function\\(amd\\)[^{]*{[^a]*amd\\.init\\(` +
      `(?=["'](?:q|question-${usageId}-)${slot}["'])`,
    'm',
  ).exec(script);
  if (!start) return undefined;

  // a text among the arguments may hold what looks like their end
  const args = script.slice(start.index + start[0].length);
  // With `"q3", "f(x);", 1);` the first end lies inside a text and fails to parse; the second
  // gives three arguments.
  for (let end = args.indexOf(');'); end >= 0; end = args.indexOf(');', end + 1)) {
    const parsed = CoreTextUtils.parseJSON<unknown[] | null>(`[${args.slice(0, end)}]`, null);
    if (parsed) return parsed;
  }
  return null;
}
