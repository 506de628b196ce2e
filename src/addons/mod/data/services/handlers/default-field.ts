import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModDataFieldHandler } from '../../classes/field-handler';
import type { AddonModDataEntryContent, AddonModDataFieldEditData, AddonModDataSearchItem } from '../../types';

/** Used for unknown field types. These fields are not shown, and no values are sent for them. */
@Injectable({ providedIn: 'root' })
export class AddonModDataDefaultFieldHandlerService implements AddonModDataFieldHandler {
  name = 'AddonModDataDefaultFieldHandler';
  type = 'default';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getFieldSearchData(): AddonModDataSearchItem[] {
    return [];
  }

  getFieldEditData(): AddonModDataFieldEditData[] {
    return [];
  }

  getFieldEditFiles(): [] {
    return [];
  }

  hasFieldDataChanged(): boolean {
    return false;
  }

  getFieldsNotifications(): undefined {
    return undefined;
  }

  overrideData(originalContent: AddonModDataEntryContent): AddonModDataEntryContent {
    return originalContent;
  }
}

export const AddonModDataDefaultFieldHandler = makeSingletonProxy(AddonModDataDefaultFieldHandlerService);
