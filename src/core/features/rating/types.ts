/** The ratings of an activity's items, and the scale for them. The site sends them together with the items. */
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
  /** The highest value of a numeric scale, which begins at 0. */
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
  /** The user's own rating. */
  rating?: number | null;
  canrate?: boolean;
  canviewaggregate?: boolean;
  /** The sum or average of all ratings, as text. */
  aggregatestr?: string;
  count?: number;
}

/** The rating of one user. */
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

/** A group of items, such as the posts of a discussion. */
export interface CoreRatingItemSet {
  component: string;
  ratingArea: string;
  contextLevel: string;
  instanceId: number;
  /** 0 when the activity has no such groups. */
  itemSetId: number;
  courseId: number;
}

export interface CoreRatingSyncItemResult {
  /** Ids of the items whose ratings don't wait any more. */
  updated: number[];
  warnings: string[];
}

export interface CoreRatingSyncResult extends CoreRatingSyncItemResult {
  itemSet: CoreRatingItemSet;
}
