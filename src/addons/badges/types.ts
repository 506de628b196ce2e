/** A badge that somebody was given. Times are in seconds. */
export interface AddonBadgesUserBadge {
  /** Identifies the badge of this person: others who have the same badge have other hashes. */
  uniquehash: string;
  name: string;
  description?: string;
  /** Address of the picture. */
  badgeurl: string;
  /** Of the course that it belongs to. */
  courseid?: number | null;
  issuername?: string;
  /** An email address. */
  issuercontact?: string;
  version?: string;
  language?: string;
  imageauthorname?: string;
  imageauthoremail?: string;
  imageauthorurl?: string;
  imagecaption?: string;
  dateissued: number;
  /** 0, or nothing, when it holds for ever. */
  dateexpire?: number | null;
  endorsement?: AddonBadgesEndorsement | null;
  relatedbadges?: { name: string }[] | null;
  alignment?: AddonBadgesAlignment[] | null;
  /** What older sites call the alignment. */
  competencies?: AddonBadgesAlignment[] | null;
}

/** A person or organisation that vouches for a badge. */
export interface AddonBadgesEndorsement {
  issuername?: string;
  issueremail?: string;
  issuerurl?: string;
  dateissued?: number;
  claimid?: string;
  claimcomment?: string;
}

/** A skill, as others have defined it, that a badge stands for. */
export interface AddonBadgesAlignment {
  targetname?: string;
  targeturl?: string;
}
