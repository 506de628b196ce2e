import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreDateDayOrTime', standalone: false })
export class CoreDateDayOrTimePipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
