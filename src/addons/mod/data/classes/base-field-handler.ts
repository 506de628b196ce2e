import { Translate } from '@/core/singletons';
import type {
  AddonModDataEditItem,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
  AddonModDataSearchItem,
} from '../types';
import { controlName } from './control-name';
import type { AddonModDataFieldHandler } from './field-handler';

/** Base class with what most field types have in common. */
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

  /** Checks that a required field is not empty. Only looks at its first value. */
  getFieldsNotifications(field: AddonModDataFieldRecord, inputData: AddonModDataEditItem[] = []): string | undefined {
    return field.required && !inputData.at(0)?.value ? mustSupplyValue() : undefined;
  }
}

export const mustSupplyValue = (): string => Translate.instant('addon.mod_data.errormustsupplyvalue');
