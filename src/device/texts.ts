/** The few texts on the device's own screens. */
export interface DeviceTexts {
  close: string;
  /** Title of a tab that waits for its address. */
  loading: string;
  /** On a button that leaves the app for the browser. */
  openOutside: string;
  scanCode: string;
  scanHint: string;
  takePicture: string;
  recordVideo: string;
  startRecording: string;
  stopRecording: string;
  switchCamera: string;
  /** On the buttons below a picture just taken. */
  retake: string;
  use: string;
  cameraDenied: string;
  noCamera: string;
}

/** English until somebody hands over better ones. */
export const deviceTexts: DeviceTexts = {
  close: 'Close',
  loading: 'Loading',
  openOutside: 'Open in browser',
  scanCode: 'Scan QR code',
  scanHint: 'Hold the code inside the frame',
  takePicture: 'Take a picture',
  recordVideo: 'Record a video',
  startRecording: 'Start recording',
  stopRecording: 'Stop recording',
  switchCamera: 'Switch camera',
  retake: 'Try again',
  use: 'Use it',
  cameraDenied: 'The app isn’t allowed to use the camera. You can change that in the settings of your browser or device.',
  noCamera: 'No camera was found.',
};

/** Puts the device's own screens into the user's language. */
export function setDeviceTexts(texts: Partial<DeviceTexts>): void {
  Object.assign(deviceTexts, texts);
}
