import { Pipe, type PipeTransform } from '@angular/core';
import { toStandardCodes } from '@/core/services/lang/standard-codes';

/** A name as it stands in a sentence: "notes" for "Notes", but German nouns always begin with a capital letter. */
@Pipe({ name: 'coreNoun', standalone: false })
export class CoreNounPipe implements PipeTransform {
  transform(name: string): string {
    const codes = toStandardCodes();
    return codes.some((code) => code.startsWith('de')) ? name : name.toLocaleLowerCase(codes);
  }
}
