import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreTimeAgo', standalone: false })
export class CoreTimeAgoPipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
