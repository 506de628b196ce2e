import {
  ChangeDetectionStrategy,
  Component,
  HostBinding,
  Input,
  type OnChanges,
  type SimpleChanges,
} from '@angular/core';
import { Translate } from '@/core/singletons';

/** A bar with a percentage. When the progress isn't known, the bar only shows that something is running. */
@Component({
  selector: 'core-progress-bar',
  templateUrl: './progress-bar.html',
  styleUrl: './progress-bar.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  standalone: false,
})
export class CoreProgressBarComponent implements OnChanges {
  /** A number from 0 to 100. Any other value means that the progress isn't known. */
  @Input() progress?: number | string | null;
  /** The text beside the bar; the percentage by default. */
  @Input() text?: string;
  /** Key of a text for screen readers. */
  @Input() a11yText?: string;
  /** Id of an element that describes the bar. */
  @Input() ariaDescribedBy?: string;
  /** Name of a colour. */
  @Input() color?: string = '';

  percentage = -1;
  label = '';
  valueText = '';
  private hasText = false;

  @HostBinding('class') get colorClasses(): string {
    return this.color ? `ion-color ion-color-${this.color}` : '';
  }

  ngOnChanges({ text, progress }: SimpleChanges): void {
    if (text && this.text !== undefined) {
      this.hasText = true;
      this.label = this.text;
    }
    if (progress) {
      const value = typeof this.progress === 'string' ? parseInt(this.progress, 10) : (this.progress ?? NaN);
      this.percentage = value >= 0 ? Math.floor(value) : -1;
      if (!this.hasText) this.label = Translate.instant('core.percentagenumber', { $a: this.percentage });
    }
    this.valueText = [this.a11yText && Translate.instant(this.a11yText), this.label].filter((part) => part).join(' ');
  }
}
