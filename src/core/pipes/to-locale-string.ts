import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreToLocaleString', standalone: false })
export class CoreToLocaleStringPipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
