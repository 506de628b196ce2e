import {
  ChangeDetectorRef,
  Component,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';

const TICK = 200;

/** A stopwatch. */
@Component({
  selector: 'core-chrono',
  template: '<span role="timer">{{ time / 1000 | coreSecondsToHMS: hours }}</span>',
  styles: 'span { font-variant-numeric: tabular-nums; }',
  standalone: false,
})
export class CoreChronoComponent implements OnInit, OnChanges, OnDestroy {
  @Input({ transform: isOn }) running = false;
  /** The time at which it starts, in milliseconds. */
  @Input() startTime?: number = 0;
  /** The time at which it stops, in milliseconds. */
  @Input() endTime?: number;
  /** When this becomes true, the stopwatch goes back to the start. */
  @Input({ transform: isOn }) reset = false;
  @Input({ transform: isNotOff }) hours = true;

  @Output() readonly onEnd = new EventEmitter<void>();

  time = 0;
  private interval?: ReturnType<typeof setInterval>;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly zone = inject(NgZone);

  ngOnInit(): void {
    this.time = this.startTime ?? 0;
  }

  ngOnChanges({ running, reset }: SimpleChanges): void {
    if (running) {
      if (this.running) this.start();
      else this.stop();
    }
    if (reset && this.reset) {
      this.stop();
      this.time = this.startTime ?? 0;
    }
  }

  ngOnDestroy(): void {
    this.stop();
  }

  private start(): void {
    if (this.interval !== undefined) return;

    let last = Date.now();
    // outside of the zone, as only the stopwatch changes and the rest of the page need not be checked
    this.zone.runOutsideAngular(
      () =>
        (this.interval = setInterval(() => {
          const now = Date.now();
          // ticks may be late, so the time that has really passed is added
          this.time += now - last;
          last = now;
          if (this.endTime !== undefined && this.time > this.endTime) {
            this.stop();
            this.zone.run(() => this.onEnd.emit());
          }
          this.changeDetector.detectChanges();
        }, TICK)),
    );
  }

  private stop(): void {
    clearInterval(this.interval);
    this.interval = undefined;
  }
}
