/*
 * Keeps the badges that users have earned in the state of the site and draws their pictures as
 * SVG. The first call of `badgesOf` adds a fixed set of samples, and `giveBadge` appends to the
 * same list at any time, before or after that.
 */
import type { AddonBadgesUserBadge } from '@/addons/badges/types';
import type { DemoSite } from '../site';

/** A badge that a user has earned. */
export interface SiteBadge {
  userid: number;
  /** Path of the picture in the file storage of the site. */
  picture: string;
  /**
   * `badgeurl` is left out, and `picture` says where the image is stored.
   */
  badge: Omit<AddonBadgesUserBadge, 'badgeurl'>;
}

const DAY = 86_400;
const ISSUER = { issuername: 'The demo school', issuercontact: 'badges@demo.example' };

/** A round badge with a few letters. */
const draw = (
  inner: string,
  outer: string,
  text: string,
): string => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
  <circle cx="50" cy="50" r="48" fill="${outer}"/><circle cx="50" cy="50" r="38" fill="${inner}"/>
  <text x="50" y="61" fill="#fff" font-family="sans-serif" font-size="32" font-weight="700" text-anchor="middle">${text}</text>
</svg>`;

/**
 * `badgesOf` and `giveBadge` both have to pass this factory, because one returns the list that the
 * other fills.
 */
const none = (): { list: SiteBadge[]; isFilled: boolean } => ({ list: [], isFilled: false });

/** All badges that users of the site have earned. */
export function badgesOf(site: DemoSite): SiteBadge[] {
  const badges = site.state(none);
  // A flag is needed because the list may already hold badges given before the first call. Those
  // come before the samples.
  if (!badges.isFilled) {
    badges.isFilled = true;
    addBadges(site);
  }
  return badges.list;
}

/** Gives a badge to a user. Also used by other files. */
export function giveBadge(
  site: DemoSite,
  username: string,
  uniquehash: string,
  name: string,
  {
    colors = ['#2b388f', '#8f9ae6'],
    text = '★',
    daysAgo = 0,
    ...more
  }: Partial<SiteBadge['badge']> & { colors?: [string, string]; text?: string; daysAgo?: number } = {},
): void {
  const { list } = site.state(none);
  // Numbered by position: with two badges in the list, the next picture is in folder 3. This stays
  // unique as long as no badge is removed.
  const picture = `/1/badges/badgeimage/${list.length + 1}/f1.svg`;
  site.files.add(picture, draw(...colors, text));
  // `more` is spread last, so a caller can replace any default, including the issuer.
  list.push({
    userid: site.user(username).id,
    picture,
    badge: {
      ...ISSUER,
      uniquehash,
      name,
      dateissued: Math.floor(Date.now() / 1000) - daysAgo * DAY,
      dateexpire: null,
      version: '1.0',
      language: 'en',
      endorsement: null,
      relatedbadges: [],
      alignment: [],
      ...more,
    },
  });
}

function addBadges(site: DemoSite): void {
  const now = Math.floor(Date.now() / 1000);
  giveBadge(site, 'student', 'A+', 'Arch builder', {
    text: 'A+',
    daysAgo: 3,
    courseid: 2,
    description: 'For an arch that has carried the whole class.',
    imageauthorname: 'Mei Lin',
    imageauthoremail: 'mei@demo.example',
    imageauthorurl: 'https://drawings.example',
    imagecaption: 'An arch, seen from below',
    endorsement: {
      issuername: 'Guild of bridge builders',
      issueremail: 'guild@bridges.example',
      issuerurl: 'https://bridges.example',
      dateissued: now - DAY,
      claimid: 'https://bridges.example/claims/12',
      claimcomment: 'We have walked across it.',
    },
    relatedbadges: [{ name: 'Beam builder' }],
    alignment: [{ targetname: 'Knows how forces find their way', targeturl: 'https://skills.example/forces' }],
  });
  // Earned 40 days ago and expired for 10, so it covers a badge that is no longer valid.
  giveBadge(site, 'student', '5', 'Five days in a row', {
    colors: ['#1c7440', '#8ad1a5'],
    text: '5',
    daysAgo: 40,
    dateexpire: now - 10 * DAY,
    description: 'For coming back.',
  });
  // Has null instead of empty lists, and neither a course nor a description.
  giveBadge(site, 'student', 'helpful0hand', 'Helpful hand', {
    colors: ['#a33b20', '#f0b49e'],
    text: '?!',
    daysAgo: 90,
    alignment: null,
    relatedbadges: null,
  });
  // Shares its name with the first badge of the student, so only the hash tells the two apart.
  giveBadge(site, 'mei', 'mei0arch', 'Arch builder', { text: 'A+', daysAgo: 2, courseid: 2 });
  ['aino', 'bilal', 'chiara'].forEach((username) =>
    giveBadge(site, username, `first0${username}`, 'First steps', { text: '1', daysAgo: 5, courseid: 90 }),
  );
}
