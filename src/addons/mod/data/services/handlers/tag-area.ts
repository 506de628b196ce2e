/*
 * Registers database entries as a tag area; the listing itself is inherited, and the class only
 * supplies the name and the type that identify it.
 */
import { Injectable } from '@angular/core';
import { CoreTagFeedAreaHandler } from '@/core/features/tag/classes/feed-area-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Lists the entries that have a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModDataTagAreaHandlerService extends CoreTagFeedAreaHandler {
  name = 'AddonModDataTagAreaHandler';
  type = 'mod_data/data_records';
}

export const AddonModDataTagAreaHandler = makeSingletonProxy(AddonModDataTagAreaHandlerService);
