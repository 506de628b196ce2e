import { Injectable } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** What the preferences of notifications offer for a way in which a site delivers messages. */
export interface AddonMessageOutputProcessorDisplayData {
  /** Higher ones come first. */
  priority: number;
  /** Key of a text. */
  label: string;
  icon: string;
  /** The site path that the entry opens. */
  page: string;
  pageParams?: Record<string, unknown>;
}

/** Adds a page of the app to one of the ways in which a site delivers messages. Sites call these ways processors. */
export interface AddonMessageOutputHandler extends CoreDelegateHandler {
  /** The site's name for it, as "airnotifier". */
  processorName: string;
  /** @param processor Its record in the preferences. */
  getDisplayData(processor: { name: string }): AddonMessageOutputProcessorDisplayData;
}

/** Features register here what they know of the ways in which a site delivers messages. */
@Injectable({ providedIn: 'root' })
export class AddonMessageOutputDelegateService extends CoreDelegate<AddonMessageOutputHandler> {
  protected override handlerNameProperty = 'processorName';
  protected override featurePrefix = 'AddonMessageOutputDelegate_';

  constructor() {
    super('AddonMessageOutputDelegate');
  }

  /** Nothing when no enabled handler knows the processor. */
  getDisplayData(processor: { name: string }): AddonMessageOutputProcessorDisplayData | undefined {
    return this.executeFunctionOnEnabled(processor.name, 'getDisplayData', [processor]);
  }
}

export const AddonMessageOutputDelegate = makeSingletonProxy(AddonMessageOutputDelegateService);
