import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreSecondsToHMS', standalone: false })
export class CoreSecondsToHMSPipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
