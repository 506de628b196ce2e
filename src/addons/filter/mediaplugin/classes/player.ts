// Loaded when a text first has something that the web view can't play.
import videojs from 'video.js';
import { registerOgvTechnology } from './ogv-technology';

registerOgvTechnology();
// otherwise, the player takes videos by itself once it is loaded, with the settings of whoever has written the text
videojs.options.autoSetup = false;

export { videojs };
