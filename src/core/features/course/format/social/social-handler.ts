/*
 * Takes over the title, refresher, component and fixed answers of the single activity format, and
 * replaces just the two identifiers under which the handler is known.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourseFormatSingleActivityHandlerService } from '../singleactivity/singleactivity-handler';

/** The format of courses that consist of a forum. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatSocialHandlerService extends CoreCourseFormatSingleActivityHandlerService {
  override name = 'CoreCourseFormatSocial';
  override format = 'social';
}

export const CoreCourseFormatSocialHandler = makeSingletonProxy(CoreCourseFormatSocialHandlerService);
