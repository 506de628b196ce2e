/** A tag that an item carries. */
export interface CoreTagItem {
  id: number;
  name: string;
  /** As it was typed. */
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
  /** Of all that match, also of those that are not in the answer. */
  totalcount: number;
}

/** One page of the items of one kind that carry a tag. */
export interface CoreTagIndex {
  /** Id of the tag area. */
  ta: number;
  component: string;
  itemtype: string;
  /** HTML with the items. */
  content: string;
  /** Not empty when another page follows. */
  nextpageurl?: string;
}

/** An item that carries a tag, as a list of the site shows it. */
export interface CoreTagFeedItem {
  heading: string;
  /** As the site writes it, maybe relative. */
  url: string;
  details: string[];
  avatarUrl?: string;
  iconUrl?: string;
}
