import {
  ChangeDetectorRef,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnDestroy,
  type OnInit,
  Output,
} from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';

const TICK = 200;

/** In seconds. In a hidden tab, a minute may pass between two ticks. */
const LONGEST_GAP = 90;

/** How long to wait for the time of the site, in milliseconds. */
const PATIENCE = 5000;

/** Below this number of seconds, the time can't be hidden. */
const ALWAYS_SHOWN_UNDER = 100;

const DEFAULT_CLASS = 'core-timer-timeleft-';
const UNDER_CLASS = 'core-timer-under-';

/** Counts down to a point in time. */
@Component({ selector: 'core-timer', templateUrl: './timer.html', styleUrl: './timer.scss', standalone: false })
export class CoreTimerComponent implements OnInit, OnDestroy {
  /** The time at which the timer ends, in seconds since 1970. */
  @Input() endTime: number | string = 0;
  /** The text before the time. */
  @Input() timerText?: string;
  /**
   * First part of a class name. For each of the last seconds, the element has the class with this name and the number
   * of seconds.
   */
  @Input() timeLeftClass = DEFAULT_CLASS;
  /** The element has such a class when less than this number of seconds is left. */
  @Input() timeLeftClassThreshold: number | string = 100;
  /** Alignment of the text: "start" or "end". */
  @Input() align = 'start';
  /** Whether the user can hide the time. */
  @Input({ transform: isOn }) hiddable = false;
  @Input() timeUpText?: string;
  /** "item" shows the timer as a list item, "basic" as a plain block. */
  @Input() mode = 'item';
  /** When less than one of these numbers of seconds is left, the element gets a class with the number. */
  @Input() underTimeClassThresholds: number[] = [];

  @Output() readonly finished = new EventEmitter<void>();

  timeLeft?: number;
  showTimeLeft = true;

  private readonly classes = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.classList;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly zone = inject(NgZone);
  private end = 0;
  private thresholds: number[] = [];
  private asksSite = false;
  private interval?: ReturnType<typeof setInterval>;

  ngOnInit(): void {
    this.end = Math.round(Number(this.endTime));
    this.timeLeftClass ||= DEFAULT_CLASS;
    this.thresholds = [...(this.underTimeClassThresholds ?? [])].sort((a, b) => a - b);
    this.align = { left: 'start', right: 'end' }[this.align] ?? this.align;
    // outside of the zone, as only the timer changes and the rest of the page need not be checked
    this.zone.runOutsideAngular(() => (this.interval = setInterval(() => this.tick(), TICK)));
  }

  ngOnDestroy(): void {
    clearInterval(this.interval);
  }

  private tick(): void {
    const timeLeft = Math.max(0, this.end - CoreSiteClock.timestamp());
    if (!this.asksSite && Math.abs(timeLeft - (this.timeLeft ?? timeLeft)) > LONGEST_GAP) void this.askSite();
    if (timeLeft === this.timeLeft || (!timeLeft && this.asksSite)) return;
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

  /** Either the device has slept, or its clock was changed. That must not end anything, and only the site knows. */
  private async askSite(): Promise<void> {
    this.asksSite = true;
    const answer = CoreSites.getCurrentSite()?.fetchSiteInfo(); // any answer tells the time
    await CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(Promise.resolve(answer), PATIENCE));
    this.asksSite = false;
    this.timeLeft = undefined;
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
