import { CORE_RATING_SAVED, CORE_RATING_SYNCED } from '@/core/features/rating/constants';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_GLOSSARY_ENTRY_ADDED, ADDON_MOD_GLOSSARY_ENTRY_DELETED, ADDON_MOD_GLOSSARY_ENTRY_UPDATED, type AddonModGlossaryEntryEventData,
} from '../../constants';

interface Listener {
  siteId: string;
  cmId: number;
  glossaryId(): number | undefined;
  entriesChanged(isNew: boolean): void;
  ratingsChanged(): void;
}

interface RatedItem { component: string; ratingArea: string; contextLevel: string; instanceId: number }

/** Tells the list of a glossary what happens elsewhere in the app. */
export function listenToGlossary({ siteId, cmId, glossaryId, entriesChanged, ratingsChanged }: Listener): CoreEventObserver[] {
  // some of these events don't say to which site they belong
  const listen = (isNew: boolean) => (data: AddonModGlossaryEntryEventData & { siteId?: string }): void => {
    if (data.glossaryId === glossaryId() && (data.siteId ?? siteId) === siteId) entriesChanged(isNew);
  };
  const listenToRatings = ({ component, ratingArea, contextLevel, instanceId }: RatedItem): void => {
    if (component === 'mod_glossary' && ratingArea === 'entry' && contextLevel === 'module' && instanceId === cmId) ratingsChanged();
  };
  return [
    CoreEvents.on(ADDON_MOD_GLOSSARY_ENTRY_ADDED, listen(true)),
    CoreEvents.on(ADDON_MOD_GLOSSARY_ENTRY_UPDATED, listen(false)),
    CoreEvents.on(ADDON_MOD_GLOSSARY_ENTRY_DELETED, listen(false)),
    CoreEvents.on(CORE_RATING_SAVED, listenToRatings, siteId),
    CoreEvents.on(CORE_RATING_SYNCED, listenToRatings, siteId),
  ];
}
