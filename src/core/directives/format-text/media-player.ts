/** A script has replaced an audio or video element by its own player. */
export const VIDEO_JS_PLAYER_CREATED = 'video_js_player_created';

/** The methods of the player that the app uses. */
export interface MediaPlayer {
  play(): unknown;
  pause(): unknown;
  paused(): boolean;
  /** Removes the player. */
  dispose(): void;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [VIDEO_JS_PLAYER_CREATED]: { element: HTMLMediaElement; player: MediaPlayer };
  }
}
