/*
 * Gives the device's own screens their texts in the language of the app. Each time the language
 * changes, all keys are translated again and passed on as one object.
 */
import { Translate } from '@/core/singletons';
import { type DeviceTexts, setDeviceTexts } from '@/device';

/**
 * The type demands a key for every device text, so a new text without one doesn't compile.
 */
const KEYS: Record<keyof DeviceTexts, string> = {
  close: 'core.close',
  loading: 'core.loading',
  openOutside: 'core.openinbrowser',
  openWith: 'core.openwith',
  unknownAddress: 'core.native.unknownaddress',
  scanCode: 'core.scanqr',
  scanHint: 'core.native.scanhint',
  takePicture: 'core.native.takepicture',
  recordVideo: 'core.native.recordvideo',
  startRecording: 'core.native.startrecording',
  stopRecording: 'core.native.stoprecording',
  switchCamera: 'core.native.switchcamera',
  retake: 'core.native.retake',
  use: 'core.native.use',
  cameraDenied: 'core.native.cameradenied',
  noCamera: 'core.native.nocamera',
};

/** Translates the texts of the device's own screens, such as the camera. */
export function translateDevice(): void {
  Translate.onLangChange.subscribe(() => {
    // `instant` doesn't wait for translations, so it is called only after the language has
    // changed.
    setDeviceTexts(Object.fromEntries(Object.entries(KEYS).map(([name, key]) => [name, Translate.instant(key)])));
  });
}
