import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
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
export class AddonModGlossaryProvider extends joinParts(() => [
  AddonModGlossaryReads,
  AddonModGlossaryLists,
  AddonModGlossaryWrites,
  AddonModGlossaryInvalidation,
]) {
  static readonly COMPONENT = ADDON_MOD_GLOSSARY_COMPONENT;
  static readonly LIMIT_ENTRIES = ADDON_MOD_GLOSSARY_LIMIT_ENTRIES;
  static readonly LIMIT_CATEGORIES = ADDON_MOD_GLOSSARY_LIMIT_CATEGORIES;
  static readonly SHOW_ALL_CATEGORIES = ADDON_MOD_GLOSSARY_SHOW_ALL_CATEGORIES;
}

export const AddonModGlossary = makeSingletonProxy(AddonModGlossaryProvider);
