/*
 * Tells the message output delegate that the app has a page of its own for the processor
 * "airnotifier". The delegate picks the handler by its processor name and passes on the label,
 * icon and page given here, from which the preferences build an entry.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type {
  AddonMessageOutputHandler,
  AddonMessageOutputProcessorDisplayData,
} from '../../../services/messageoutput-delegate';
import { ADDON_MESSAGEOUTPUT_AIRNOTIFIER_PAGE_NAME } from '../../constants';

/** Lets the user choose the devices that get notifications. */
@Injectable({ providedIn: 'root' })
export class AddonMessageOutputAirnotifierHandlerService implements AddonMessageOutputHandler {
  static readonly PAGE_NAME = ADDON_MESSAGEOUTPUT_AIRNOTIFIER_PAGE_NAME;

  name = 'AddonMessageOutputAirnotifier';
  /**
   * The delegate looks handlers up by this field, not by `name`, so it has to match the site's own
   * name.
   */
  processorName = 'airnotifier';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData(): AddonMessageOutputProcessorDisplayData {
    return {
      priority: 600,
      label: 'addon.messageoutput_airnotifier.processorsettingsdesc',
      icon: 'fas-gear',
      page: ADDON_MESSAGEOUTPUT_AIRNOTIFIER_PAGE_NAME,
    };
  }
}

export const AddonMessageOutputAirnotifierHandler = makeSingletonProxy(AddonMessageOutputAirnotifierHandlerService);
