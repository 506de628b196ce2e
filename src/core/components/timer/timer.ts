import { ChangeDetectorRef, Component, ElementRef, EventEmitter, inject, Input, NgZone, type OnDestroy, type OnInit, Output } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreSiteClock } from '@/core/services/sites/clock';

const TICK = 200;

/** The last seconds are always shown. */
const ALWAYS_SHOWN_UNDER = 100;

const DEFAULT_CLASS = 'core-timer-timeleft-';
const UNDER_CLASS = 'core-timer-under-';

/** Counts down to a moment. */
@Component({ selector: 'core-timer', templateUrl: './timer.html', styleUrl: './timer.scss', standalone: false })
export class CoreTimerComponent implements OnInit, OnDestroy {
  /** The moment, in seconds since 1970. */
  @Input() endTime: number | string = 0;
  /** Stands before the time. */
  @Input() timerText?: string;
  /** Begin of the class that the element has for each of the last seconds. */
  @Input() timeLeftClass = DEFAULT_CLASS;
  /** Seconds under which it has such a class. */
  @Input() timeLeftClassThreshold: number | string = 100;
  /** "start" or "end". */
  @Input() align = 'start';
  /** Whether the user can hide the time. */
  @Input({ transform: isOn }) hiddable = false;
  @Input() timeUpText?: string;
  /** "item" for a row of a list, "basic" for a plain block. */
  @Input() mode = 'item';
  /** Seconds at which the element gets a class that says so. */
  @Input() underTimeClassThresholds: number[] = [];

  @Output() readonly finished = new EventEmitter<void>();

  timeLeft?: number;
  showTimeLeft = true;

  private readonly classes = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.classList;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly zone = inject(NgZone);
  private end = 0;
  private thresholds: number[] = [];
  private interval?: ReturnType<typeof setInterval>;

  ngOnInit(): void {
    this.end = Math.round(Number(this.endTime));
    this.timeLeftClass ||= DEFAULT_CLASS;
    this.thresholds = [...this.underTimeClassThresholds ?? []].sort((a, b) => a - b);
    this.align = { left: 'start', right: 'end' }[this.align] ?? this.align;
    this.zone.runOutsideAngular(() => this.interval = setInterval(() => this.tick(), TICK)); // only the timer changes, not the page
  }

  ngOnDestroy(): void {
    clearInterval(this.interval);
  }

  private tick(): void {
    const timeLeft = Math.max(0, this.end - CoreSiteClock.timestamp());
    if (timeLeft === this.timeLeft) return;
    this.timeLeft = timeLeft;
    if (this.timeLeft <= ALWAYS_SHOWN_UNDER) {
      this.hiddable = false;
      this.showTimeLeft = true;
    }
    this.updateClasses(timeLeft);
    this.changeDetector.detectChanges();

    if (timeLeft > 0) return;
    clearInterval(this.interval);
    this.zone.run(() => this.finished.emit());
  }

  private updateClasses(timeLeft: number): void {
    if (timeLeft < Number(this.timeLeftClassThreshold) && !this.classes.contains(this.timeLeftClass + timeLeft)) {
      this.classes.remove(this.timeLeftClass + (timeLeft + 1), this.timeLeftClass + (timeLeft + 2));
      this.classes.add(this.timeLeftClass + timeLeft);
    }

    const index = this.thresholds.findIndex((threshold) => timeLeft <= threshold);
    if (index < 0) return;
    this.classes.add(UNDER_CLASS + this.thresholds[index]);
    if (index + 1 < this.thresholds.length) this.classes.remove(UNDER_CLASS + this.thresholds[index + 1]);
  }
}
