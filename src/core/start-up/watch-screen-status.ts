/*
 * Starts `CoreScreen` watching the viewport and the orientation.
 */
import { CoreScreen } from '@/core/services/screen';

export function watchScreenStatus(): void {
  CoreScreen.watchViewport();
  CoreScreen.watchOrientation();
}
