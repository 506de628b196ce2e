/*
 * Describes the table in which ratings wait on the device, and the shape of its rows, which the
 * offline service writes and the sync service sends.
 */
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const CORE_RATING_TABLE = 'core_rating_offline_ratings';

/** A rating that the site doesn't have yet. */
export interface CoreRatingDBRecord {
  component: string;
  ratingarea: string;
  contextlevel: string;
  instanceid: number;
  itemid: number;
  itemsetid: number;
  courseid: number;
  scaleid: number;
  /**
   * A value of the scale, or CORE_RATING_UNSET_RATING when the user takes the rating back.
   */
  rating: number;
  /** Id of the item's author. */
  rateduserid: number;
  aggregation: number;
}

/**
 * The primary key names the item without its set, course or rating, so an item can't have two
 * rows, whatever was chosen.
 */
export const CORE_RATING_SCHEMA: CoreSiteSchema = {
  name: 'CoreRatingOfflineProvider',
  version: 1,
  unsent: [CORE_RATING_TABLE],
  tables: [
    {
      name: CORE_RATING_TABLE,
      columns: [
        { name: 'component', type: 'TEXT' },
        { name: 'ratingarea', type: 'TEXT' },
        { name: 'contextlevel', type: 'TEXT' },
        { name: 'instanceid', type: 'INTEGER' },
        { name: 'itemid', type: 'INTEGER' },
        { name: 'itemsetid', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'scaleid', type: 'INTEGER' },
        { name: 'rating', type: 'INTEGER' },
        { name: 'rateduserid', type: 'INTEGER' },
        { name: 'aggregation', type: 'INTEGER' },
      ],
      primaryKeys: ['component', 'ratingarea', 'contextlevel', 'instanceid', 'itemid'],
    },
  ],
};
