/** Told when a script has taken over playing an audio or video element. */
export const VIDEO_JS_PLAYER_CREATED = 'video_js_player_created';

/** What a script that plays media can be told. */
export interface MediaPlayer {
  play(): unknown;
  pause(): unknown;
  paused(): boolean;
  /** Ends it for good. */
  dispose(): void;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [VIDEO_JS_PLAYER_CREATED]: { element: HTMLMediaElement; player: MediaPlayer };
  }
}
