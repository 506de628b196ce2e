import { InjectionToken } from '@angular/core';

export interface DeviceClipboard {
  copy(text: string): Promise<void>;
}

function webClipboard(): DeviceClipboard {
  return {
    copy: async (text) => {
      try {
        await navigator.clipboard.writeText(text);
      } catch (error) {
        // some web views refuse `navigator.clipboard`, so this tries the old command of the browser
        if (!copySelection(text)) throw error;
      }
    },
  };
}

function copySelection(text: string): boolean {
  const field = document.createElement('textarea');
  field.value = text;
  // otherwise the page would scroll to the field
  field.style.position = 'fixed';
  document.body.append(field);
  field.select();
  const copied = document.execCommand('copy');
  field.remove();

  return copied;
}

export const CLIPBOARD = new InjectionToken<DeviceClipboard>('Clipboard', {
  providedIn: 'root',
  factory: webClipboard,
});
