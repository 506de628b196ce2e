import { inject, Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_GLOSSARY_COMPONENT,
  ADDON_MOD_GLOSSARY_LIMIT_CATEGORIES,
  ADDON_MOD_GLOSSARY_LIMIT_ENTRIES,
  ADDON_MOD_GLOSSARY_SHOW_ALL_CATEGORIES,
} from '../constants';
import { AddonModGlossaryInvalidation } from './glossary/invalidation';
import { AddonModGlossaryLists } from './glossary/lists';
import { AddonModGlossaryReads } from './glossary/reads';
import { AddonModGlossaryWrites } from './glossary/writes';

export type * from '../types';

/** Glossaries and their entries: what the site knows and what it is told. The parts in `glossary/` do the work. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryProvider {
  static readonly COMPONENT = ADDON_MOD_GLOSSARY_COMPONENT;
  static readonly LIMIT_ENTRIES = ADDON_MOD_GLOSSARY_LIMIT_ENTRIES;
  static readonly LIMIT_CATEGORIES = ADDON_MOD_GLOSSARY_LIMIT_CATEGORIES;
  static readonly SHOW_ALL_CATEGORIES = ADDON_MOD_GLOSSARY_SHOW_ALL_CATEGORIES;

  private readonly reads = inject(AddonModGlossaryReads);
  private readonly lists = inject(AddonModGlossaryLists);
  private readonly writes = inject(AddonModGlossaryWrites);
  private readonly invalidation = inject(AddonModGlossaryInvalidation);

  // What the site knows.
  readonly getCourseGlossaries = this.reads.getCourseGlossaries.bind(this.reads);
  readonly getGlossary = this.reads.getGlossary.bind(this.reads);
  readonly getGlossaryById = this.reads.getGlossaryById.bind(this.reads);
  readonly getEntry = this.reads.getEntry.bind(this.reads);
  readonly getEntryFromList = this.reads.getEntryFromList.bind(this.reads);
  readonly isConceptUsed = this.reads.isConceptUsed.bind(this.reads);
  readonly canDeleteEntries = this.reads.canDeleteEntries.bind(this.reads);
  readonly canUpdateEntries = this.reads.canUpdateEntries.bind(this.reads);

  // Its lists.
  readonly getEntriesByAuthor = this.lists.getEntriesByAuthor.bind(this.lists);
  readonly getEntriesByCategory = this.lists.getEntriesByCategory.bind(this.lists);
  readonly getEntriesByDate = this.lists.getEntriesByDate.bind(this.lists);
  readonly getEntriesByLetter = this.lists.getEntriesByLetter.bind(this.lists);
  readonly getEntriesBySearch = this.lists.getEntriesBySearch.bind(this.lists);
  readonly fetchAllEntries = this.lists.fetchAllEntries.bind(this.lists);
  readonly getAllCategories = this.lists.getAllCategories.bind(this.lists);
  readonly getCategories = this.lists.getCategories.bind(this.lists);
  readonly getStoredDataForEntry = this.lists.getStoredDataForEntry.bind(this.lists);
  readonly storeEntries = this.lists.storeEntries.bind(this.lists);
  readonly storeEntryId = this.lists.storeEntryId.bind(this.lists);

  // What the site is told.
  readonly addEntry = this.writes.addEntry.bind(this.writes);
  readonly addEntryOnline = this.writes.addEntryOnline.bind(this.writes);
  readonly updateEntry = this.writes.updateEntry.bind(this.writes);
  readonly deleteEntry = this.writes.deleteEntry.bind(this.writes);
  readonly logView = this.writes.logView.bind(this.writes);
  readonly logEntryView = this.writes.logEntryView.bind(this.writes);

  // What is to be read from the site again.
  readonly invalidateCourseGlossaries = this.invalidation.invalidateCourseGlossaries.bind(this.invalidation);
  readonly invalidateEntriesByAuthor = this.invalidation.invalidateEntriesByAuthor.bind(this.invalidation);
  readonly invalidateEntriesByCategory = this.invalidation.invalidateEntriesByCategory.bind(this.invalidation);
  readonly invalidateEntriesByDate = this.invalidation.invalidateEntriesByDate.bind(this.invalidation);
  readonly invalidateEntriesByLetter = this.invalidation.invalidateEntriesByLetter.bind(this.invalidation);
  readonly invalidateEntriesBySearch = this.invalidation.invalidateEntriesBySearch.bind(this.invalidation);
  readonly invalidateCategories = this.invalidation.invalidateCategories.bind(this.invalidation);
  readonly invalidateEntry = this.invalidation.invalidateEntry.bind(this.invalidation);
  readonly invalidateEntries = this.invalidation.invalidateEntries.bind(this.invalidation);
  readonly invalidateGlossaryEntries = this.invalidation.invalidateGlossaryEntries.bind(this.invalidation);
  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
}

export const AddonModGlossary = makeSingletonProxy(AddonModGlossaryProvider);
