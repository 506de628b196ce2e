/*
 * Converts a date between the seconds of the site and what the two views need: milliseconds in a
 * profile, an ISO text in a form.
 */
import { Component } from '@angular/core';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';

/** The form holds the date as an ISO 8601 text in UTC. */
@Component({ selector: 'addon-user-profile-field-datetime', templateUrl: './datetime.html', standalone: false })
export class AddonUserProfileFieldDatetimeComponent extends CoreUserProfileFieldBaseComponent {
  /** Whether the time of day matters, too. */
  hasTime = false;
  min: string | number = '';
  max: string | number = '';

  /** The value of a profile, in milliseconds. */
  get viewedTime(): number {
    // The site counts in seconds: '1600000000' becomes 1600000000000.
    return this.valueNotFiltered ? Number(this.value) * 1000 : 0;
  }

  /**
   * `setValue` alone leaves a control pristine, so the change has to be marked by hand.
   */
  choose(date: string): void {
    this.control?.setValue(date);
    this.control?.markAsDirty();
  }

  protected override initForEdit(field: CoreUserProfileField): void {
    super.initForEdit(field);
    this.hasTime = CoreUtils.isTrueOrOne(field.param3);
    // `||` also replaces 0 and NaN, so a limit that is missing or no number falls back to the
    // default.
    this.min = Number(field.param1) || CoreTimeUtils.getDatetimeDefaultMin();
    this.max = Number(field.param2) || CoreTimeUtils.getDatetimeDefaultMax();
  }

  protected override getInitialValue({ defaultdata }: CoreUserProfileField): unknown {
    // '0' means no date here, not 1970. '1600000000' gives '2020-09-13T12:26:40.000Z', and a text
    // that is no number stays as it is.
    if (!defaultdata || defaultdata === '0') return '';
    const seconds = Number(defaultdata);
    return isNaN(seconds) ? defaultdata : CoreTimeUtils.toDatetimeFormat(seconds * 1000);
  }
}
