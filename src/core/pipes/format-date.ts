import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreFormatDate', standalone: false })
export class CoreFormatDatePipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
