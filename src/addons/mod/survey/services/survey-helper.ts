import { Injectable } from '@angular/core';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { AddonModSurveyFormattedQuestion, AddonModSurveyQuestion } from '../types';

/**
 * The type of a heading tells how its questions are asked: for what people found, for what they would prefer, or for
 * both.
 */
const FOUND = 1;
const PREFERRED = 2;

/** Turns the questions of a survey into a form. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyHelperProvider {
  /** Splits a text at its commas. Answers any other value as it is. */
  commaStringToArray<T>(value: T): T extends string ? string[] : T;
  commaStringToArray(value: unknown): unknown {
    if (typeof value !== 'string') return value;
    return value ? value.split(',') : [];
  }

  getParentQuestions(questions: AddonModSurveyQuestion[]): Record<number, AddonModSurveyQuestion | undefined> {
    return Object.fromEntries(questions.filter(({ parent }) => !parent).map((question) => [question.id, question]));
  }

  /** Numbers the questions, names their fields, and puts the headings between them. */
  formatQuestions(questions: AddonModSurveyQuestion[]): AddonModSurveyFormattedQuestion[] {
    const parents = this.getParentQuestions(questions);
    const [prefer, found] = ['ipreferthat', 'ifoundthat'].map((key) => Translate.instant(`addon.mod_survey.${key}`));
    let num = 0;

    return questions.flatMap((question): AddonModSurveyFormattedQuestion[] => {
      const { id, parent, text } = question;
      const heading = parents[parent];
      // not every question has these two
      const [multiArray, optionsArray] = [question.multi, question.options].map((list?: string) =>
        this.commaStringToArray(list ?? ''),
      );
      const formatted = { ...question, multiArray, optionsArray };
      if (!heading) return !multiArray.length ? [{ ...formatted, name: `q${id}`, num: ++num }] : [formatted];

      const field = (name: string, shown = text) => ({ ...formatted, required: true, name, text: shown, num: ++num });
      if (heading.type === FOUND) return [field(`q${id}`)];
      if (heading.type === PREFERRED) return [field(`qP${id}`)];
      return [field(`qP${id}`, `${prefer} ${text}`), field(`q${id}`, `${found} ${text}`)];
    });
  }
}

export const AddonModSurveyHelper = makeSingletonProxy(AddonModSurveyHelperProvider);
