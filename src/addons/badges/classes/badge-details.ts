import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import type { AddonBadgesUserBadge } from '../types';

/** A line about a badge. */
export interface AddonBadgesDetail {
  /** Key of a text; nothing for the items of a list. */
  label?: string;
  value: string;
  href?: string;
  /** Whether a warning that the badge has expired belongs to it. */
  isExpiry?: boolean;
}

export interface AddonBadgesDetails {
  /** Key of a text. */
  title: string;
  rows: AddonBadgesDetail[];
  /** Key of what to say when there are no rows. Without it, the group isn't shown then. */
  emptyText?: string;
}

type Row = [
  label: string | undefined,
  value: string | undefined | null,
  kind?: 'mail' | 'link' | 'expiry',
  href?: string,
];

const dateOf = (seconds?: number | null): string | undefined =>
  seconds ? CoreTimeUtils.userDate(seconds * 1000) : undefined;

/** All that there is to say about a badge, beside its picture. What it has nothing of is left out. */
export function getBadgeDetails(badge: AddonBadgesUserBadge): AddonBadgesDetails[] {
  const { endorsement, relatedbadges, alignment } = badge;
  return [
    group('issuerdetails', [
      ['addon.badges.issuername', badge.issuername],
      ['addon.badges.contact', badge.issuercontact, 'mail'],
    ]),
    group('badgedetails', [
      ['core.name', CoreTextUtils.escapeHTML(badge.name)], // it is plain already, and the other names are not
      ['addon.badges.version', badge.version],
      ['addon.badges.language', badge.language],
      ['core.description', badge.description],
      ['addon.badges.imageauthorname', badge.imageauthorname],
      ['addon.badges.imageauthoremail', badge.imageauthoremail, 'mail'],
      ['addon.badges.imageauthorurl', badge.imageauthorurl, 'link'],
      ['addon.badges.imagecaption', badge.imagecaption],
    ]),
    group('issuancedetails', [
      ['addon.badges.dateawarded', dateOf(badge.dateissued)],
      ['addon.badges.expirydate', dateOf(badge.dateexpire), 'expiry'],
    ]),
    ...(endorsement
      ? [
          group('bendorsement', [
            ['addon.badges.issuername', endorsement.issuername],
            ['addon.badges.issueremail', endorsement.issueremail, 'mail'],
            ['addon.badges.issuerurl', endorsement.issuerurl, 'link'],
            ['addon.badges.dateawarded', dateOf(endorsement.dateissued)],
            ['addon.badges.claimid', endorsement.claimid, 'link'],
            ['addon.badges.claimcomment', endorsement.claimcomment],
          ]),
        ]
      : []),
    ...(relatedbadges
      ? [
          group(
            'relatedbages',
            relatedbadges.map(({ name }): Row => [undefined, name]),
            'norelated',
          ),
        ]
      : []),
    ...(alignment
      ? [
          group(
            'alignment',
            alignment.map(({ targetname, targeturl }): Row => [undefined, targetname, 'link', targeturl]),
            'noalignment',
          ),
        ]
      : []),
  ].filter(({ rows, emptyText }) => rows.length || emptyText);
}

function group(name: string, rows: Row[], emptyText?: string): AddonBadgesDetails {
  return {
    title: `addon.badges.${name}`,
    emptyText: emptyText && `addon.badges.${emptyText}`,
    rows: rows.flatMap(([label, value, kind, href]): AddonBadgesDetail[] => {
      if (!value) return [];
      if (kind === 'mail') return [{ label, value, href: `mailto:${value}` }];
      return [
        {
          label,
          value: CoreTextUtils.decodeHTML(value),
          ...(kind === 'link' && { href: label ? value : href }),
          ...(kind === 'expiry' && { isExpiry: true }),
        },
      ];
    }),
  };
}
