/** What can be rated in an activity, and how. Comes with the items themselves. */
export interface CoreRatingInfo {
  contextid?: number;
  component: string;
  ratingarea: string;
  /** Whether the user may see who has rated. */
  canviewall?: boolean | null;
  canviewany?: boolean | null;
  scales?: CoreRatingScale[];
  ratings?: CoreRatingInfoItem[];
}

export interface CoreRatingScale {
  id: number;
  name?: string;
  /** Of a numeric scale, which begins at 0. */
  max?: number;
  isnumeric?: boolean;
  items?: CoreRatingScaleItem[] | null;
}

export interface CoreRatingScaleItem {
  name: string;
  value: number;
}

/** How one item was rated. */
export interface CoreRatingInfoItem {
  itemid: number;
  scaleid?: number;
  userid?: number;
  /** The user's own one. */
  rating?: number | null;
  canrate?: boolean;
  canviewaggregate?: boolean;
  /** All of them in one, as text. */
  aggregatestr?: string;
  count?: number;
}

/** What one user thinks of an item. */
export interface CoreRatingItemRating {
  id?: number;
  userid: number;
  userfullname: string;
  userpictureurl: string;
  rating: string;
  /** In seconds. */
  timemodified: number;
}

/** The answer of "core_rating_add_rating". */
export interface CoreRatingAddRatingResult {
  success?: boolean;
  aggregate?: string;
  count?: number;
  itemid?: number;
}

/** Items that belong together, as the posts of a discussion do. */
export interface CoreRatingItemSet {
  component: string;
  ratingArea: string;
  contextLevel: string;
  instanceId: number;
  /** 0 when the activity has no sets. */
  itemSetId: number;
  courseId: number;
}

export interface CoreRatingSyncItemResult {
  /** Ids of the items whose ratings no longer wait. */
  updated: number[];
  warnings: string[];
}

export interface CoreRatingSyncResult extends CoreRatingSyncItemResult {
  itemSet: CoreRatingItemSet;
}
