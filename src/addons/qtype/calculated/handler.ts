/*
 * Tells whether the response to a calculated question is gradable, complete or unchanged. For
 * completeness, the text is split into a number and a unit, and the settings then say whether a
 * unit had to be typed, chosen or left out. Without settings, the HTML shows whether units have a
 * field of their own. Results are 1 for yes, 0 for no and -1 when it can't be told.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { type AddonQtypeCalculatedAnswer, parseAnswer } from './parse-answer';

/** A number, perhaps with a unit, from values that differ for everybody. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeCalculatedHandlerService implements CoreQuestionHandler {
  // How units are given.
  static readonly UNITINPUT = '0';
  static readonly UNITRADIO = '1';
  static readonly UNITSELECT = '2';
  static readonly UNITNONE = '3';
  // Whether they count.
  static readonly UNITGRADED = '1';
  static readonly UNITOPTIONAL = '0';

  name = 'AddonQtypeCalculated';
  type = 'qtype_calculated';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/calculated')).AddonQtypeCalculatedComponent;
  }

  /**
   * Any text that isn't empty will do. Whether it holds a number only matters for completeness.
   */
  isGradableResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return this.isValidValue(answers['answer']) ? 1 : 0;
  }

  isCompleteResponse(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    const { answer, unit } = this.parseAnswer(question, String(answers['answer'] ?? ''));
    const { parsedSettings: settings } = question;
    if (!this.isGradableResponse(question, answers) || answer === null) return 0;

    const { UNITINPUT, UNITGRADED } = AddonQtypeCalculatedHandlerService;
    const hasField = this.hasSeparateUnitField(question);
    const hasUnit = this.isValidValue(answers['unit']);
    if (!settings) return hasField ? Number(hasUnit) : -1; // nobody knows whether a unit should have been written

    const isTyped = settings['unitdisplay'] === UNITINPUT;
    // A unit within the text is only accepted where units are typed, so a unit 'm' there gives 0
    // if `unitdisplay` is '3'. So does a separate field with nothing chosen.
    if ((!isTyped && unit) || (hasField && !hasUnit)) return 0;
    // A typed unit may be missing unless it counts: a bare number gives 1 with `unitgradingtype`
    // '0', but 0 with '1'.
    return isTyped && settings['unitgradingtype'] === UNITGRADED && !unit ? 0 : 1;
  }

  isSameResponse(
    _question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
  ): boolean {
    // A field that is missing on one side and blank on the other is no change. Keys besides these
    // two are ignored.
    return ['answer', 'unit'].every((name) => CoreUtils.sameAtKeyMissingIsBlank(previous, current, name));
  }

  /** Whether units are chosen beside the field for the number. */
  hasSeparateUnitField({ parsedSettings, html }: CoreQuestionRecord): boolean {
    const { UNITRADIO, UNITSELECT } = AddonQtypeCalculatedHandlerService;
    // Settings take precedence over the HTML. The conversion lets a number 1 match '1', while null
    // turns into 'null' and matches neither.
    if (parsedSettings) return [UNITRADIO, UNITSELECT].includes(String(parsedSettings['unitdisplay']));
    // other radio buttons ask how sure one is
    return !!CoreDomUtils.convertToElement(html).querySelector('select[name*=unit], input[type="radio"][name*=unit]');
  }

  /**
   * The number 0 is a value although it is falsy; an empty string, null and undefined are not.
   */
  isValidValue(value: unknown): boolean {
    return !!value || value === 0;
  }

  parseAnswer({ parsedSettings }: CoreQuestionRecord, text: string): AddonQtypeCalculatedAnswer {
    // With '1' the unit is expected on the left, and with '0' it is not. Null or absent settings
    // give undefined, which leaves the side open.
    return parseAnswer(
      text,
      parsedSettings && parsedSettings['unitsleft'] !== null ? parsedSettings['unitsleft'] === '1' : undefined,
    );
  }
}

export const AddonQtypeCalculatedHandler = makeSingletonProxy(AddonQtypeCalculatedHandlerService);
