export interface CoreTagItem {
  id: number;
  name: string;
  /** The name as the user has typed it. */
  rawname: string;
  isstandard?: boolean;
  tagcollid?: number;
  taginstanceid?: number;
  taginstancecontextid?: number;
  flag?: number;
}

export interface CoreTagCollection {
  id: number;
  name?: string;
  isdefault?: boolean;
}

export interface CoreTagCloudTag {
  name: string;
  viewurl: string;
  /** From 0 to 20. */
  size: number;
}

/** The answer of "core_tag_get_tag_cloud". */
export interface CoreTagCloud {
  tags: CoreTagCloudTag[];
  /** The number of all matching tags, including those that are not in the answer. */
  totalcount: number;
}

/** A page of the items of one kind that have a tag. */
export interface CoreTagIndex {
  /** Id of the tag area. */
  ta: number;
  component: string;
  itemtype: string;
  /** HTML with the items. */
  content: string;
  /** Not empty when there is another page. */
  nextpageurl?: string;
}

/** An item with a tag, in the list that the site sends. */
export interface CoreTagFeedItem {
  heading: string;
  /** The address as the site writes it. It may be relative. */
  url: string;
  details: string[];
  avatarUrl?: string;
  iconUrl?: string;
}
