import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

export enum CoreScreenLayout {
  /** One column. */
  MOBILE = 'mobile',
  /** List and detail side by side. */
  TABLET = 'tablet',
}

export enum CoreScreenOrientation {
  LANDSCAPE = 'landscape',
  PORTRAIT = 'portrait',
}

/** How much room there is, and which way up. */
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
    // not what the viewport says: the keyboard makes it wider than high
    return screen.orientation.type.startsWith('landscape') ? CoreScreenOrientation.LANDSCAPE : CoreScreenOrientation.PORTRAIT;
  }

  get isLandscape(): boolean {
    return this.orientation === CoreScreenOrientation.LANDSCAPE;
  }

  /** Tells of changes of the layout from now on. */
  watchViewport(): void {
    if (this.watchesViewport) return;
    this.watchesViewport = true;
    this.wide.addEventListener('change', () => this.layouts.next(this.layout));
  }

  /** Tells of changes of the orientation from now on. */
  watchOrientation(): void {
    if (this.watchesOrientation) return;
    this.watchesOrientation = true;
    screen.orientation.addEventListener('change', () => CoreEvents.trigger(CoreEvents.ORIENTATION_CHANGE, { orientation: this.orientation }));
  }
}

export const CoreScreen = makeSingletonProxy(CoreScreenService);
