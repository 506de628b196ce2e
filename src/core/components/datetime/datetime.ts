import { Component, ElementRef, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import moment from 'moment';
import { isOn } from '@/core/directives/flags';
import { CoreAppProvider } from '@/core/services/app';
import { findKnownCode } from '@/core/services/lang/standard-codes';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { toDateFormat } from '@/core/services/time-utils/formats';
import { Translate } from '@/core/singletons';
import { namePickerParts } from './picker-names';

/** The format of the UI kit's picker: a time without a time zone. */
const PICKER_FORMAT = 'YYYY-MM-DDTHH:mm:ss';

type Moment = (date: string) => moment.Moment;

/**
 * A field for a date. Its label is its content:
 *
 *     <core-datetime [value]="date" (valueChange)="date = $event">Due</core-datetime>
 */
@Component({
  selector: 'core-datetime',
  templateUrl: './datetime.html',
  styleUrl: './datetime.scss',
  standalone: false,
  // not on the field, as the UI kit moves that away from the finger when it may need room for a keyboard
  host: { '(click)': 'isOpen = !disabled' },
})
export class CoreDatetimeComponent implements OnInit {
  /** An ISO 8601 text in UTC, or an empty text. */
  @Input() value = '';
  /** The format in which the date is shown: the key of a text, or a format as sites write it. */
  @Input() format = 'core.strftimedatetime';
  /** Whether the user also chooses the time of day. */
  @Input({ transform: isOn }) hasTime = false;
  /** Whether the hours are counted to 24 in every language. */
  @Input({ transform: isOn }) countsTo24 = false;
  /** The first and the last year that can be chosen. */
  @Input() min: string | number = CoreTimeUtils.getDatetimeDefaultMin();
  @Input() max: string | number = CoreTimeUtils.getDatetimeDefaultMax();
  @Input() placeholder?: string;
  /** Whether a date is required, so that it can't be removed. */
  @Input({ transform: isOn }) required = false;
  @Input({ transform: isOn }) disabled = false;
  @Output() readonly valueChange = new EventEmitter<string>();
  @ViewChild('picker', { read: ElementRef })
  protected set picker(picker: ElementRef<HTMLIonDatetimeElement> | undefined) {
    if (picker) void namePickerParts(picker.nativeElement);
  }

  isOpen = false;
  /** Whether the field is in a list, where fields have no border. */
  isInList = false;
  /** For a language that the browser lacks, names are replaced. They stand in the order that most languages have. */
  readonly locale = findKnownCode() ?? 'en-GB';
  /** The picker only knows the months of this calendar. Persian days would stand below the wrong month. */
  readonly pickerLocale = `${this.locale}-u-ca-gregory`;
  /** The same first day as in the site's calendar. */
  readonly firstDayOfWeek = Number(CoreSites.getCurrentSite()?.getStoredConfig('calendar_startwday') || '1');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private toMoment: Moment = moment;

  /** The date as it is shown to the user. */
  get readableValue(): string {
    const format = Translate.instant(this.format);
    const shownFormat = this.countsTo24 ? format.replace(/%[Il]/g, '%H').replace(/ ?%p/g, '') : format;
    return this.value ? this.toLocal(this.value).format(toDateFormat(shownFormat)) : '';
  }

  /** The picker counts the hours as the field does. By itself, it would do as most people in the user's country. */
  get hourCycle(): 'h12' | 'h23' {
    const hasHalves = Translate.instant('core.strftimetime').includes('%p');
    return hasHalves && !this.countsTo24 ? 'h12' : 'h23';
  }

  /** The name of the picker for screen readers. */
  get label(): string {
    return this.element.querySelector('[slot="label"]')?.textContent?.trim() ?? '';
  }

  get pickerValue(): string | undefined {
    return this.value ? this.toLocal(this.value).format(PICKER_FORMAT) : undefined;
  }

  async ngOnInit(): Promise<void> {
    this.isInList = !!this.element.closest('ion-item');
    const zone = CoreAppProvider.getForcedTimezone();
    if (!zone) return;
    const { default: zoned } = await import('moment-timezone'); // this library is large and hardly ever needed
    this.toMoment = (date) => zoned.tz(date, zone);
  }

  choose(value?: string | string[] | null): void {
    const date = Array.isArray(value) ? value[0] : value;
    this.value = date ? this.toMoment(date).toISOString() : '';
    this.valueChange.emit(this.value);
  }

  private toLocal(value: string): moment.Moment {
    return this.toMoment(value);
  }
}
