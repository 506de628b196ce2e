import { InjectionToken } from '@angular/core';

export interface DeviceClipboard {
  copy(text: string): Promise<void>;
}

export function webClipboard(): DeviceClipboard {
  return {
    copy: async (text) => {
      try {
        await navigator.clipboard.writeText(text);
      } catch (error) {
        // some web views refuse the newer way
        if (!copySelection(text)) throw error;
      }
    },
  };
}

function copySelection(text: string): boolean {
  const field = document.createElement('textarea');
  field.value = text;
  field.style.position = 'fixed'; // or the page scrolls to it
  document.body.append(field);
  field.select();
  const copied = document.execCommand('copy');
  field.remove();

  return copied;
}

export const CLIPBOARD = new InjectionToken<DeviceClipboard>('Clipboard', { providedIn: 'root', factory: webClipboard });
