// Loaded when a text first has something that the web view can't play.
import videojs from 'video.js';
import { registerOgvTechnology } from './ogv-technology';

registerOgvTechnology();

export { videojs };
