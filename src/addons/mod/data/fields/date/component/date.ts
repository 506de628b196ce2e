import { Component, NgModule } from '@angular/core';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import type { AddonModDataEntryContent } from '../../../types';
import { contentOfDay, dayOfContent, dayOfText, localDay, noonOf } from '../day';

/** The value in the form is a text that begins with the date, in ten characters. */
@Component({ selector: 'addon-mod-data-field-date', templateUrl: './date.html', standalone: false })
export class AddonModDataFieldDateComponent extends AddonModDataFieldPluginBaseComponent {
  /** The date to show, in milliseconds. */
  displayDate?: number;

  /** The selected date in the form that the date picker needs: a time on that day in the user's time zone. */
  get pickedDate(): string {
    const day = dayOfText(this.control?.value);
    return day && new Date(noonOf(day)).toISOString();
  }

  /** Whether the date is part of the search. */
  get isUsed(): boolean {
    return !!this.getControl('z')?.value;
  }

  set isUsed(isUsed: boolean) {
    this.getControl('z')?.setValue(isUsed);
    if (this.searchFields) this.searchFields[controlName(this.field, 'z')] = isUsed;
  }

  choose(date: string): void {
    this.control?.setValue(date && toText(localDay(Date.parse(date))));
    this.control?.markAsDirty();
  }

  protected override init(): void {
    const { field, value, searchFields } = this;
    const name = controlName(field);
    const today = localDay(Date.now());
    if (this.displayMode) return this.updateValue(value);

    if (this.searchMode) {
      this.addControl(controlName(field, 'z'));
      const [year, month, day] = ['y', 'm', 'd'].map(
        (suffix) => searchFields?.[controlName(field, suffix)] as string | undefined,
      );
      if (searchFields) searchFields[name] = toText(year ? `${year}-${month}-${day}` : today);
      this.addControl(name);
      return;
    }
    const day = dayOfContent(value?.content);
    // an entry that exists stays without a date, as nobody has chosen today's for it
    if (day || value?.recordid) return this.addControl(name, day && toText(day));
    this.addControl(name, toText(today));
    this.onFieldInit.emit({ fieldid: field.id, content: contentOfDay(today) });
  }

  protected override updateValue(value?: AddonModDataEntryContent): void {
    super.updateValue(value);
    const day = dayOfContent(value?.content);
    this.displayDate = day ? noonOf(day) : undefined;
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldDateComponent] })
export class AddonModDataFieldDateModule {}

const toText = (day: string): string => `${day}T00:00:00.000Z`;
