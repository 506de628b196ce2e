import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreDuration', standalone: false })
export class CoreDurationPipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
