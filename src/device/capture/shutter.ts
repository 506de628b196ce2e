import { createButton, type DeviceScreen } from '../screens/screen';

export const SHUTTER_STYLES = `
  .shutter { width: 72px; height: 72px; border: 4px solid #fff; border-radius: 50%; padding: 6px; }
  .shutter::before { content: ''; width: 100%; height: 100%; border-radius: 50%; background: #fff; }
  .shutter.video::before { background: #e5484d; }
  .shutter.recording::before { width: 24px; height: 24px; border-radius: 6px; }
  time { min-width: 5ch; font-variant-numeric: tabular-nums; }
`;

/** Creates the large round button below the picture of the camera. */
export function createShutter(label: string): HTMLButtonElement {
  const button = createButton('');
  button.className = 'shutter';
  button.ariaLabel = button.title = label;

  return button;
}

/** Waits until the button is pressed. Answers false if the screen is closed first. */
export function isPressed(button: HTMLButtonElement, screen: DeviceScreen): Promise<boolean> {
  return new Promise((resolve) => {
    button.addEventListener('click', () => resolve(true), { once: true });
    void screen.closed.then(() => resolve(false));
  });
}
