import { InjectionToken, type Type } from '@angular/core';
import { Translate } from '@/core/singletons';
import type { AddonWorkshopAssessmentStrategyHandler } from '../services/assessment-strategy-delegate';
import type {
  AddonModWorkshopAssessmentData,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopDimension,
  AddonModWorkshopFieldErrors,
  AddonModWorkshopSelectedValue,
} from '../types';

/** Modules of ways of grading provide their handler under this. */
export const ADDON_MOD_WORKSHOP_STRATEGIES = new InjectionToken<AddonWorkshopAssessmentStrategyHandler[]>(
  'ADDON_MOD_WORKSHOP_STRATEGIES',
);

type Member = Exclude<keyof AddonModWorkshopSelectedValue, 'number'>;

/** Base of the ways of grading that the app knows by itself: they differ in what is chosen for each criterion. */
export abstract class AddonModWorkshopAssessmentStrategyHandlerBase implements AddonWorkshopAssessmentStrategyHandler {
  abstract name: string;
  abstract strategyName: string;

  /** What the user can change. */
  protected abstract readonly members: readonly Member[];
  /** What has to be there for each criterion, and the key of what to say without it. */
  protected abstract readonly required: { member: Member; message: string };

  async isEnabled(): Promise<boolean> {
    return true;
  }

  abstract getComponent(): Promise<Type<unknown>>;

  async getOriginalValues(form: AddonModWorkshopAssessmentForm): Promise<AddonModWorkshopSelectedValue[]> {
    // filled by position, so that it has the same gaps as the list of criteria
    const values: AddonModWorkshopSelectedValue[] = [];
    await Promise.all(
      form.fields.map(async (dimension, index) => {
        const { number } = dimension;
        const saved = (form.current[index] ??= { number });
        dimension.dimtitle = Translate.instant(`addon.mod_workshop_assessment_${this.strategyName}.dimensionnumber`, {
          $a: number,
        });
        values[index] = { ...(await this.readValue(dimension, saved, form)), number };
      }),
    );
    return values;
  }

  hasDataChanged(
    originalValues: AddonModWorkshopSelectedValue[],
    currentValues: AddonModWorkshopSelectedValue[],
  ): boolean {
    return originalValues.some((original, index) =>
      this.members.some((member) => original[member] !== currentValues[index]?.[member]),
    );
  }

  async prepareAssessmentData(
    values: AddonModWorkshopSelectedValue[],
    form: AddonModWorkshopAssessmentForm,
  ): Promise<AddonModWorkshopAssessmentData> {
    const data: AddonModWorkshopAssessmentData = {};
    const errors: AddonModWorkshopFieldErrors = {};
    const { member: needed, message } = this.required;
    form.fields.forEach((dimension, index) => {
      if (index >= form.dimenssionscount) return;
      const value = values[index] ?? {};
      if (isMissing(value[needed]) && this.canChoose(dimension))
        errors[`${needed}_${index}`] = Translate.instant(message);
      for (const member of this.members) data[`${member}__idx_${index}`] = value[member] ?? '';
      data[`gradeid__idx_${index}`] = toId(form.current[index]?.gradeid);
      data[`dimensionid__idx_${index}`] = toId(dimension.dimensionid);
    });

    // not an `Error` but a record: the form shows each message beside its field
    if (Object.keys(errors).length) throw errors;
    return data;
  }

  /** Whether the form offers what has to be there. */
  protected canChoose(_dimension: AddonModWorkshopDimension): boolean {
    return true;
  }

  /**
   * Answers what is saved for a criterion. Sites send numbers as texts, and forms tell one from the other.
   *
   * @param dimension The criterion, to which what its form needs can be added.
   */
  protected abstract readValue(
    dimension: AddonModWorkshopDimension,
    saved: AddonModWorkshopDimension,
    form: AddonModWorkshopAssessmentForm,
  ): AddonModWorkshopSelectedValue | Promise<AddonModWorkshopSelectedValue>;
}

const isMissing = (value?: string | number): boolean => value === undefined || value === '';

const toId = (value?: string | number): number => parseInt(String(value), 10) || 0;

/** The number that a site has sent as a text, if there is one. */
export function toNumber(value?: string | number | null): number | undefined {
  return value === undefined || value === null || value === '' || isNaN(Number(value)) ? undefined : Number(value);
}
