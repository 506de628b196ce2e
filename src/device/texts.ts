/** The texts that the device shows by itself, and not the app. */
export interface DeviceTexts {
  close: string;
  /** Title of a tab whose address is not known yet. */
  loading: string;
  /** Button that opens a page in the browser instead of the app. */
  openOutside: string;
  /** Button that lets the user choose an app for a file. */
  openWith: string;
  /** Stands for the host of a page that doesn't tell its address. */
  unknownAddress: string;
  scanCode: string;
  scanHint: string;
  takePicture: string;
  recordVideo: string;
  startRecording: string;
  stopRecording: string;
  switchCamera: string;
  /** Buttons below a picture that was just taken. */
  retake: string;
  use: string;
  cameraDenied: string;
  noCamera: string;
}

/** The texts are in English until the app has set translations. */
export const deviceTexts: DeviceTexts = {
  close: 'Close',
  loading: 'Loading',
  openOutside: 'Open in browser',
  openWith: 'Open with…',
  unknownAddress: 'Unknown address',
  scanCode: 'Scan QR code',
  scanHint: 'Hold the code inside the frame',
  takePicture: 'Take a picture',
  recordVideo: 'Record a video',
  startRecording: 'Start recording',
  stopRecording: 'Stop recording',
  switchCamera: 'Switch camera',
  retake: 'Try again',
  use: 'Use it',
  cameraDenied:
    'The app isn’t allowed to use the camera. You can change that in the settings of your browser or device.',
  noCamera: 'No camera was found.',
};

/** Sets the translations for the user's language. */
export function setDeviceTexts(texts: Partial<DeviceTexts>): void {
  Object.assign(deviceTexts, texts);
}
