import { Injectable } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { COMPLETE_PROFILE_PATH } from '../constants';
import type { CoreUserRole } from '../types';
import { RENAMED_TIMEZONES } from './user-helper/renamed-timezones';

/** Prepares data about users for being shown. */
@Injectable({ providedIn: 'root' })
export class CoreUserHelperProvider {
  /** Answers an empty text when the record has no name. */
  getUserInitials(user: Partial<Record<'firstname' | 'lastname' | 'fullname', string | null>>): string {
    const { firstname, lastname, fullname } = user;
    const words = fullname?.trim().split(/\s+/) ?? []; // many web services only send the full name
    return firstLetter(firstname) + firstLetter(lastname) || firstLetter(words[0]) + firstLetter(words.slice(1).at(-1));
  }

  /** The roles of a user in a course, as one text. */
  formatRoleList(roles?: CoreUserRole[]): string {
    return (roles ?? [])
      .map(({ name, shortname }) => name || nameRole(shortname))
      .filter((name) => !!name)
      .join(', ');
  }

  /** The current name of a time zone. The stored one may be outdated. */
  translateLegacyTimezone(timezone: string): string {
    const hours = /^[+-]?\d+(\.\d+)?$/.test(timezone) ? Number(timezone) : undefined;
    return hours === undefined ? (RENAMED_TIMEZONES.get(timezone) ?? timezone) : offsetName(hours);
  }

  /** Opens the page for completing the profile, which some sites require. */
  async openCompleteProfile(siteId: string): Promise<void> {
    // Each refused request calls this, but the page must only open once.
    if (
      !CoreSites.getCurrentSite() ||
      !CoreSites.isCurrentSite(siteId) ||
      CoreNavigator.isCurrent(COMPLETE_PROFILE_PATH)
    )
      return;
    await CoreNavigator.navigate(COMPLETE_PROFILE_PATH, { params: { siteId }, reset: true });
  }
}

export const CoreUserHelper = makeSingletonProxy(CoreUserHelperProvider);

/** Sites don't send the names of the standard roles, so the app translates them. */
function nameRole(shortname: string): string {
  const key = `core.user.role:${shortname}`;
  const name = Translate.instant(key);
  return name === key ? shortname : name;
}

function firstLetter(name?: string | null): string {
  const [letter = ''] = (name ?? '').trim().normalize('NFC');
  return letter.toLocaleUpperCase();
}

/** Older sites have stored time zones as a number of hours. */
function offsetName(hours: number): string {
  const minutes = Math.round(Math.abs(hours) * 60);
  const pad = (value: number): string => String(value).padStart(2, '0');
  return minutes ? `UTC${hours < 0 ? '−' : '+'}${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}` : 'UTC';
}
