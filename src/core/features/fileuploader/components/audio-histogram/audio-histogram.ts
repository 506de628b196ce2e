import {
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  Input,
  NgZone,
  type OnDestroy,
  ViewChild,
} from '@angular/core';
import { isOn } from '@/core/directives/flags';

/** Widths in pixels. */
const BAR = 3;
const GAP = 2;

/** The time that one bar stands for, in milliseconds. */
const BAR_TIME = 60;

/** Speech only uses a small part of what a microphone can record, so the bars are made higher. */
const AMPLIFICATION = 4;

/** Draws bars that show how loud the last seconds of the recording were. */
@Component({
  selector: 'core-audio-histogram',
  template: '<canvas #canvas aria-hidden="true"></canvas>',
  styles: 'canvas { display: block; width: 100%; height: 100%; }',
  standalone: false,
})
export class CoreFileUploaderAudioHistogramComponent implements AfterViewInit, OnDestroy {
  @Input() analyser?: AnalyserNode;
  @Input({ transform: isOn }) paused = false;

  @ViewChild('canvas') private canvas!: ElementRef<HTMLCanvasElement>;
  private readonly zone = inject(NgZone);
  private levels: number[] = [];
  private timer?: ReturnType<typeof setInterval>;

  ngAfterViewInit(): void {
    this.zone.runOutsideAngular(
      () =>
        (this.timer = setInterval(() => {
          if (!this.paused && this.analyser) this.draw(this.analyser);
        }, BAR_TIME)),
    );
  }

  ngOnDestroy(): void {
    clearInterval(this.timer);
  }

  private draw(analyser: AnalyserNode): void {
    const canvas = this.canvas.nativeElement;
    const { clientWidth: width, clientHeight: height } = canvas;
    const scale = devicePixelRatio;
    // setting the width also clears the canvas
    canvas.width = width * scale;
    canvas.height = height * scale;
    this.levels = [...this.levels, getLoudness(analyser)].slice(-Math.ceil(width / (BAR + GAP)));

    const context = canvas.getContext('2d')!;
    context.scale(scale, scale);
    context.fillStyle = getComputedStyle(canvas).color;
    this.levels.forEach((level, index) => {
      const size = Math.max(BAR, level * height);
      const x = width - (this.levels.length - index) * (BAR + GAP);
      context.beginPath();
      context.roundRect(x, (height - size) / 2, BAR, size, BAR / 2);
      context.fill();
    });
  }
}

/** How loud the sound is at the moment, from 0 to 1. */
function getLoudness(analyser: AnalyserNode): number {
  const samples = new Float32Array(analyser.fftSize);
  analyser.getFloatTimeDomainData(samples);
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  return Math.min(1, Math.sqrt(power) * AMPLIFICATION);
}
