import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataTextValueBaseHandler } from '../../classes/text-value-handler';
import { controlName } from '../../classes/control-name';
import type { AddonModDataFieldEditData, AddonModDataFieldRecord, AddonModDataFormValues } from '../../types';

/** One of several options, from a menu. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldMenuHandlerService extends AddonModDataTextValueBaseHandler {
  name = 'AddonModDataFieldMenuHandler';
  type = 'menu';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./menu.module')).AddonModDataFieldMenuComponent;
  }

  /** The site takes no empty choice of a menu. */
  override getFieldEditData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataFieldEditData[] {
    return inputData[controlName(field)] ? super.getFieldEditData(field, inputData) : [];
  }
}

export const AddonModDataFieldMenuHandler = makeSingletonProxy(AddonModDataFieldMenuHandlerService);
