import { Component, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { LocalNotifications } from '@/core/singletons';
import { CoreRemindersUnits, REMINDERS_DISABLED } from '../../constants';
import { CoreReminders, CoreRemindersService } from '../../services/reminders';
import type { CoreReminderValueAndUnit } from '../../types';
import { CoreRemindersSetReminderCustomComponent } from '../set-reminder-custom/set-reminder-custom';

export interface CoreRemindersSetReminderMenuResult {
  /** How long before the date the reminder comes, in seconds. Undefined for no reminder. */
  timeBefore?: number;
}

interface Preset extends CoreReminderValueAndUnit {
  radioValue: string;
  label: string;
  /** Whether the time of the reminder is in the future. */
  enabled: boolean;
}

const PRESETS: Pick<Preset, 'radioValue' | 'value' | 'unit'>[] = [
  { radioValue: '0m', value: 0, unit: CoreRemindersUnits.MINUTE },
  { radioValue: '1h', value: 1, unit: CoreRemindersUnits.HOUR },
  { radioValue: '12h', value: 12, unit: CoreRemindersUnits.HOUR },
  { radioValue: '1d', value: 1, unit: CoreRemindersUnits.DAY },
];

/** Lets the user choose how long before a date the reminder comes. Shown in a popover. */
@Component({ templateUrl: './set-reminder-menu.html', styleUrl: '../popover.scss', standalone: false })
export class CoreRemindersSetReminderMenuComponent implements OnInit {
  /** In seconds. */
  @Input() initialValue?: number;
  /** The date, in seconds. If it is given, reminders can't be chosen whose time is over. */
  @Input() eventTime?: number;
  /** Key of the text for "no reminder". Without it, the menu doesn't have that entry. */
  @Input() noReminderLabel = '';

  /** The id of a preset, "custom" or "disabled". */
  currentValue = '0m';
  customValue = 10;
  customUnits = CoreRemindersUnits.MINUTE;
  customLabel = '';
  presetOptions: Preset[] = [];

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    this.presetOptions = PRESETS.map((preset) => ({
      ...preset,
      label: CoreReminders.getUnitValueLabel(preset.value, preset.unit),
      enabled: !this.eventTime || (this.eventTime - preset.value * preset.unit) * 1000 > Date.now(),
    }));

    const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(this.initialValue);
    const preset = PRESETS.find((candidate) => candidate.value === value && candidate.unit === unit);
    if (value === REMINDERS_DISABLED) this.currentValue = 'disabled';
    else if (preset) this.currentValue = preset.radioValue;
    else this.setCustom({ value, unit });
  }

  setReminder({ value, unit }: CoreReminderValueAndUnit): Promise<void> {
    return this.close({ timeBefore: value * unit });
  }

  disableReminder(): Promise<void> {
    return this.close({ timeBefore: undefined });
  }

  async setCustomReminder(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();

    const custom = await CoreDomUtils.openPopover<CoreReminderValueAndUnit>({
      component: CoreRemindersSetReminderCustomComponent,
      componentProps: { customValue: this.customValue, customUnits: this.customUnits },
      waitForDismissCompleted: true,
    });
    if (!custom) return;

    this.setCustom(custom);
    // shows the selected entry before the menu closes
    await CoreUtils.nextTick();
    await this.close({ timeBefore: Math.abs(custom.value * custom.unit) });
  }

  private setCustom({ value, unit }: CoreReminderValueAndUnit): void {
    this.currentValue = 'custom';
    this.customValue = value;
    this.customUnits = unit;
    this.customLabel = CoreReminders.getUnitValueLabel(value, unit);
  }

  private async close(result: CoreRemindersSetReminderMenuResult): Promise<void> {
    if (result.timeBefore !== undefined) LocalNotifications.askPermission();
    await this.element.closest('ion-popover')?.dismiss(result);
  }
}
