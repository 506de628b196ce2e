import { Pipe, type PipeTransform } from '@angular/core';

/** Matches web addresses. Existing links, and addresses inside tags, are matched first, so that they stay unchanged. */
const ADDRESSES = /(<a\b[\s\S]*?<\/a>|<[^>]*>)|https?:\/\/[^\s<>"']*[^\s<>"'.,;:!?)]/gi;

/** Turns the web addresses in a text into links. */
@Pipe({ name: 'coreCreateLinks', standalone: false })
export class CoreCreateLinksPipe implements PipeTransform {
  transform(text: string): string {
    return text.replace(ADDRESSES, (found: string, markup?: string) => markup ?? `<a href="${found}">${found}</a>`);
  }
}
