/*
 * Binds the feed handler of the base class to glossary entries by the type below, and adds no
 * behaviour of its own.
 */
import { Injectable } from '@angular/core';
import { CoreTagFeedAreaHandler } from '@/core/features/tag/classes/feed-area-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the entries that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryTagAreaHandlerService extends CoreTagFeedAreaHandler {
  name = 'AddonModGlossaryTagAreaHandler';
  type = 'mod_glossary/glossary_entries';
}

export const AddonModGlossaryTagAreaHandler = makeSingletonProxy(AddonModGlossaryTagAreaHandlerService);
