import { Pipe, type PipeTransform } from '@angular/core';

@Pipe({ name: 'coreCreateLinks', standalone: false })
export class CoreCreateLinksPipe implements PipeTransform {
  transform(value: unknown): string { return String(value); }
}
