import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

export enum CoreScreenLayout {
  /** A single column. */
  MOBILE = 'mobile',
  /** A list with the selected item beside it. */
  TABLET = 'tablet',
}

export enum CoreScreenOrientation {
  LANDSCAPE = 'landscape',
  PORTRAIT = 'portrait',
}

/** The layout and the orientation of the screen. */
@Injectable({ providedIn: 'root' })
export class CoreScreenService {
  private readonly wide = matchMedia('(min-width: 768px)');
  private readonly layouts = new Subject<CoreScreenLayout>();
  private watchesViewport = false;
  private watchesOrientation = false;

  /** Emits when the layout changes. */
  readonly layoutObservable: Observable<CoreScreenLayout> = this.layouts;

  get layout(): CoreScreenLayout {
    return this.wide.matches ? CoreScreenLayout.TABLET : CoreScreenLayout.MOBILE;
  }

  get isMobile(): boolean {
    return this.layout === CoreScreenLayout.MOBILE;
  }

  get isTablet(): boolean {
    return this.layout === CoreScreenLayout.TABLET;
  }

  get orientation(): CoreScreenOrientation {
    // The size of the window isn't used, as an open keyboard can make it wider than high.
    return screen.orientation.type.startsWith('landscape')
      ? CoreScreenOrientation.LANDSCAPE
      : CoreScreenOrientation.PORTRAIT;
  }

  get isLandscape(): boolean {
    return this.orientation === CoreScreenOrientation.LANDSCAPE;
  }

  /** Starts to watch for changes of the layout. */
  watchViewport(): void {
    if (this.watchesViewport) return;
    this.watchesViewport = true;
    this.wide.addEventListener('change', () => this.layouts.next(this.layout));
  }

  /** Starts to watch for changes of the orientation. */
  watchOrientation(): void {
    if (this.watchesOrientation) return;
    this.watchesOrientation = true;
    screen.orientation.addEventListener('change', () =>
      CoreEvents.trigger(CoreEvents.ORIENTATION_CHANGE, { orientation: this.orientation }),
    );
  }
}

export const CoreScreen = makeSingletonProxy(CoreScreenService);
