import { Component } from '@angular/core';
import moment from 'moment-timezone';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { CoreAppProvider } from '@/core/services/app';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';

/** What the picker of the UI kit takes: a time without a zone. */
const PICKER_FORMAT = 'YYYY-MM-DDTHH:mm:ss';

/** The form holds the date as an ISO 8601 text in UTC. */
@Component({
  selector: 'addon-user-profile-field-datetime',
  templateUrl: './datetime.html',
  styleUrl: './datetime.scss',
  standalone: false,
})
export class AddonUserProfileFieldDatetimeComponent extends CoreUserProfileFieldBaseComponent {
  /** Whether the time of day matters, too. */
  hasTime = false;
  min = '';
  max = '';
  isOpen = false;
  readonly locale = Translate.getCurrentLang();

  private format = '';
  private readonly timezone = CoreAppProvider.getForcedTimezone() ?? moment.tz.guess();

  /** The value of a profile, in milliseconds. */
  get viewedTime(): number {
    return this.valueNotFiltered ? Number(this.value) * 1000 : 0;
  }

  /** The chosen date, as the user reads it. */
  get readableValue(): string {
    return this.control?.value ? this.toLocal(this.control.value as string).format(this.format) : '';
  }

  get pickerValue(): string | undefined {
    return this.control?.value ? this.toLocal(this.control.value as string).format(PICKER_FORMAT) : undefined;
  }

  choose(value?: string | string[] | null): void {
    const date = Array.isArray(value) ? value[0] : value;
    this.control?.setValue(date ? moment.tz(date, this.timezone).toISOString() : '');
    this.control?.markAsDirty();
  }

  protected override initForEdit(field: CoreUserProfileField): void {
    super.initForEdit(field);
    this.hasTime = CoreUtils.isTrueOrOne(field.param3);
    const format = Translate.instant(this.hasTime ? 'core.strftimedatetime' : 'core.strftimedate') as string;
    this.format = CoreTimeUtils.fixFormatForDatetime(CoreTimeUtils.convertPHPToMoment(format));
    this.min = `${Number(field.param1) || CoreTimeUtils.getDatetimeDefaultMin()}-01-01T00:00:00`;
    this.max = `${Number(field.param2) || CoreTimeUtils.getDatetimeDefaultMax()}-12-31T23:59:59`;
  }

  protected override getInitialValue({ defaultdata }: CoreUserProfileField): unknown {
    if (!defaultdata || defaultdata === '0') return '';
    const seconds = Number(defaultdata);
    return isNaN(seconds) ? defaultdata : CoreTimeUtils.toDatetimeFormat(seconds * 1000);
  }

  private toLocal(value: string): moment.Moment {
    return moment(value).tz(this.timezone);
  }
}
