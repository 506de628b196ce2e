import { watchWaitingRatings } from '@/core/features/rating/classes/watch-waiting-ratings';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_GLOSSARY_ENTRY_ADDED,
  ADDON_MOD_GLOSSARY_ENTRY_DELETED,
  ADDON_MOD_GLOSSARY_ENTRY_UPDATED,
  type AddonModGlossaryEntryEventData,
} from '../../constants';

interface Listener {
  siteId: string;
  cmId: number;
  glossaryId(): number | undefined;
  /** An entry has come, or gone. */
  listChanged(isNew: boolean): void;
  entryUpdated(data: AddonModGlossaryEntryEventData): void;
  ratingsChanged(): void;
}

/** Tells the list of a glossary what happens elsewhere in the app. */
export function listenToGlossary({
  siteId,
  cmId,
  glossaryId,
  listChanged,
  entryUpdated,
  ratingsChanged,
}: Listener): CoreEventObserver[] {
  // some of these events don't name their site: they come from the current one
  const whenMeant =
    (react: (data: AddonModGlossaryEntryEventData) => void) =>
    (data: AddonModGlossaryEntryEventData & { siteId?: string }): void => {
      if (data.glossaryId === glossaryId() && (data.siteId ?? siteId) === siteId) react(data);
    };
  return [
    CoreEvents.on(
      ADDON_MOD_GLOSSARY_ENTRY_ADDED,
      whenMeant(() => listChanged(true)),
    ),
    CoreEvents.on(ADDON_MOD_GLOSSARY_ENTRY_UPDATED, whenMeant(entryUpdated)),
    CoreEvents.on(
      ADDON_MOD_GLOSSARY_ENTRY_DELETED,
      whenMeant(() => listChanged(false)),
    ),
    ...watchWaitingRatings('mod_glossary', 'entry', () => ({ cmId }), ratingsChanged, siteId),
  ];
}
