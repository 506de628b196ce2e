import { Translate } from '@/core/singletons';
import type { AddonModDataEditItem, AddonModDataFieldRecord, AddonModDataFormValues, AddonModDataSearchItem } from '../types';
import { controlName } from './control-name';
import type { AddonModDataFieldHandler } from './field-handler';

/** What most types of fields have in common. */
export abstract class AddonModDataFieldBaseHandler implements AddonModDataFieldHandler {
  abstract name: string;
  abstract type: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getFieldSearchData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataSearchItem[] {
    const name = controlName(field);
    const value = inputData[name];
    return value ? [{ name, value }] : [];
  }

  /** The first part of a required field can't be empty. */
  getFieldsNotifications(field: AddonModDataFieldRecord, inputData: AddonModDataEditItem[] = []): string | undefined {
    return field.required && !inputData.at(0)?.value ? mustSupplyValue() : undefined;
  }
}

export const mustSupplyValue = (): string => Translate.instant('addon.mod_data.errormustsupplyvalue');
