import { DeviceScreen, type ScreenOptions } from '../screens/screen';
import { deviceTexts } from '../texts';

type Facing = 'environment' | 'user';

const STYLES = `
  .view { position: relative; flex: 1; min-height: 0; overflow: hidden; }
  .view > video, .view > img { width: 100%; height: 100%; object-fit: contain; }
  .mirrored { transform: scaleX(-1); }
  header > button:disabled { opacity: .4; cursor: default; }
  footer {
    display: flex; align-items: center; justify-content: center; gap: 16px; min-height: 88px;
    padding: 8px 16px calc(8px + var(--ion-safe-area-bottom, 0px)); text-align: center;
  }
`;

export interface CameraViewOptions {
  title: string;
  styles?: string;
  /** Whether the microphone is needed as well. */
  audio?: boolean;
}

/** A screen that shows the picture of the camera. */
export class CameraView extends DeviceScreen {
  readonly video = document.createElement('video');
  /** Contains the picture. */
  readonly view = document.createElement('div');
  /** Contains the buttons below the picture. */
  readonly controls = document.createElement('footer');
  stream?: MediaStream;
  private readonly audio: boolean;
  private facing: Facing = 'environment';
  private switchButton?: HTMLButtonElement;

  /** Opens the screen. Rejects if there is no camera, or if the app is not allowed to use it. */
  static async open(options: CameraViewOptions): Promise<CameraView> {
    const view = new CameraView({ ...options, media: true, styles: STYLES + (options.styles ?? '') }, !!options.audio);
    try {
      await view.start();
    } catch (error) {
      view.close();
      throw explain(error);
    }

    return view;
  }

  private constructor(options: ScreenOptions, audio: boolean) {
    super(options);
    this.audio = audio;
    Object.assign(this.video, { muted: true, playsInline: true, autoplay: true });
    this.view.className = 'view';
    this.view.append(this.video);
    this.body.append(this.view, this.controls);
    void this.closed.then(() => this.stop());
  }

  /** Whether the user can switch to another camera. Not possible during a recording, as that would end it. */
  set canSwitch(canSwitch: boolean) {
    if (this.switchButton) this.switchButton.disabled = !canSwitch;
  }

  /** Shows the live picture, also after a picture has been taken. */
  async start(): Promise<void> {
    this.stop();
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: this.audio,
      video: { facingMode: this.facing, width: { ideal: 1920 }, height: { ideal: 1440 } },
    });
    // the user has closed the screen while the camera was starting
    if (!this.view.isConnected) return stream.getTracks().forEach((track) => track.stop());

    this.stream = this.video.srcObject = stream;
    this.video.classList.toggle('mirrored', stream.getVideoTracks()[0].getSettings().facingMode === 'user');
    this.view.replaceChildren(this.video);
    await this.video.play();
    this.switchButton ??= await this.addSwitch();
    this.canSwitch = true;
  }

  stop(): void {
    this.canSwitch = false;
    this.stream?.getTracks().forEach((track) => track.stop());
    this.stream = undefined;
  }

  private async addSwitch(): Promise<HTMLButtonElement | undefined> {
    const cameras = (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');
    if (cameras.length < 2) return;

    return this.addAction('switchCamera', deviceTexts.switchCamera, () => {
      this.facing = this.facing === 'user' ? 'environment' : 'user';
      void this.start().catch(() => this.close());
    });
  }
}

function explain(error: unknown): unknown {
  const { name } = error as DOMException;
  if (name === 'NotAllowedError') return new Error(deviceTexts.cameraDenied);

  return name === 'NotFoundError' ? new Error(deviceTexts.noCamera) : error;
}
