/*
 * Draws the values on a canvas with chart.js, which is loaded on demand. Drawing starts when the
 * view is ready, and again when an input or the dark mode changes; the old chart is then replaced
 * by a new one. The names come from the rendered `core-format-text` elements and the colours from
 * CSS variables, so both must be in place before a chart is made.
 */
import {
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  ViewChild,
} from '@angular/core';
import type { Chart } from 'chart.js';
import { isOn } from '@/core/directives/flags';
import { CoreSettingsHelper } from '@/core/features/settings/services/settings-helper';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';

/**
 * Colours repeat after this many values: index 12 gets colour 2, both in `getColor` and in the
 * chart.
 */
const COLORS = 10;

/** Draws a chart, and lists what it shows. */
@Component({ selector: 'core-chart', templateUrl: './chart.html', styleUrl: './chart.scss', standalone: false })
export class CoreChartComponent implements AfterViewInit, OnChanges, OnDestroy {
  /** "pie", "doughnut" or "bar". */
  @Input() type = 'pie';
  @Input() data: number[] = [];
  /** The name of each value. May contain HTML of the site. */
  @Input() labels: string[] = [];
  /** In pixels. */
  @Input() height: number | string = 300;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  @Input({ transform: isOn }) wsNotFiltered = false;

  @ViewChild('canvas') private canvas?: ElementRef<HTMLCanvasElement>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Dark mode has other colours. */
  private readonly darkModeSubscription = CoreSettingsHelper.onDarkModeChange().subscribe(() => void this.draw());
  private chart?: Chart;
  /**
   * Lets a `draw` that is still waiting notice that the component has gone.
   */
  private destroyed = false;

  ngAfterViewInit(): void {
    void this.draw();
  }

  ngOnChanges(): void {
    // The first call comes before the view exists; `ngAfterViewInit` does that drawing.
    if (this.canvas) void this.draw();
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.darkModeSubscription.unsubscribe();
    this.chart?.destroy();
  }

  /** The same colours as those of courses without an image. */
  getColor(index: number): string {
    return `var(--course-color-${index % COLORS})`;
  }

  private async draw(): Promise<void> {
    const { Chart } = await import('./chart-library');
    // `ngOnChanges` runs before the template is updated, so the new labels have to be rendered
    // first and then formatted.
    await CoreUtils.nextTick();
    await CoreDirectivesRegistry.waitDirectivesReady(this.element, 'core-format-text');
    // The component may have been destroyed during the waits above. There is no `await` after this
    // point, so overlapping calls can't mix: the later one destroys the chart of the earlier one.
    if (this.destroyed || !this.canvas) return;

    // Takes the plain text of the formatted labels, as a canvas would show HTML tags as text.
    const labels = Array.from(this.element.querySelectorAll('core-format-text'), (label) => label.textContent.trim());
    // A canvas can't resolve `var(...)`, so the current values of the variables are read here.
    const styles = getComputedStyle(this.element);
    const color = styles.getPropertyValue('--core-text-muted');
    const grid = { color: styles.getPropertyValue('--core-border') };
    const isBar = this.type === 'bar';

    // chart.js refuses to create a chart on a canvas that another one still uses.
    this.chart?.destroy();
    this.chart = new Chart(this.canvas.nativeElement, {
      type: this.type as 'pie' | 'doughnut' | 'bar',
      data: {
        labels,
        datasets: [
          {
            data: this.data,
            backgroundColor: this.data.map((_, index) => styles.getPropertyValue(`--course-color-${index % COLORS}`)),
            borderColor: styles.getPropertyValue('--ion-background-color'),
            borderWidth: isBar ? 0 : 2,
          },
        ],
      },
      options: {
        animation: CorePlatform.prefersReducedMotion() ? false : undefined,
        maintainAspectRatio: false,
        scales: isBar
          ? { x: { ticks: { color }, grid }, y: { beginAtZero: true, ticks: { color, precision: 0 }, grid } }
          : {},
      },
    });
  }
}
