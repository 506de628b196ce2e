/*
 * Joins reading, writing, invalidating and the cache keys into one service, so that callers need a
 * single object for all of them.
 */
import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import * as constants from '../constants';
import * as cacheKeys from './workshop/cache-keys';
import { parseFields } from './workshop/form-fields';
import { AddonModWorkshopInvalidation } from './workshop/invalidation';
import { AddonModWorkshopReads } from './workshop/reads';
import { AddonModWorkshopWrites } from './workshop/writes';

/** Workshops, in which people hand in work and judge that of each other. The parts in `workshop/` do the work. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopProvider extends joinParts(() => [
  AddonModWorkshopReads,
  AddonModWorkshopWrites,
  AddonModWorkshopInvalidation,
  cacheKeys,
]) {
  /**
   * These belong to the class and not to its instance, so they are read from
   * AddonModWorkshopProvider.
   */
  static readonly PER_PAGE = constants.ADDON_MOD_WORKSHOP_PER_PAGE;
  static readonly SUBMISSION_CHANGED = constants.ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED;
  static readonly ASSESSMENT_SAVED = constants.ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED;
  static readonly ASSESSMENT_INVALIDATED = constants.ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED;

  /**
   * A single function and not a part to join, so it is added as a field.
   */
  readonly parseFields = parseFields;
}

/**
 * Callers use the service through this without injecting it, as the specs do.
 */
export const AddonModWorkshop = makeSingletonProxy(AddonModWorkshopProvider);
