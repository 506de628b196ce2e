import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreBytesToSize', standalone: false })
export class CoreBytesToSizePipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
