import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataTextValueBaseHandler } from '../../classes/text-value-handler';
import { controlName } from '../../classes/control-name';
import type { AddonModDataFieldEditData, AddonModDataFieldRecord, AddonModDataFormValues } from '../../types';

/** A field in which one option is selected from a menu. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldMenuHandlerService extends AddonModDataTextValueBaseHandler {
  name = 'AddonModDataFieldMenuHandler';
  type = 'menu';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/menu')).AddonModDataFieldMenuComponent;
  }

  /** If nothing is selected, no value is sent, as the site refuses an empty one. */
  override getFieldEditData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
  ): AddonModDataFieldEditData[] {
    return inputData[controlName(field)] ? super.getFieldEditData(field, inputData) : [];
  }
}

export const AddonModDataFieldMenuHandler = makeSingletonProxy(AddonModDataFieldMenuHandlerService);
