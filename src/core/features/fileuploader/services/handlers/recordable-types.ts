import { CoreApp } from '@/core/services/app';
import { CorePlatform } from '@/core/services/platform';

export function canRecord(): boolean {
  return CorePlatform.isMobile() || (CoreApp.canGetUserMedia() && CoreApp.canRecordMedia());
}

/**
 * The accepted types that the device can record.
 *
 * @param iosType The only type that iOS can record.
 */
export function getRecordableTypes(mimetypes: string[], family: 'audio' | 'video', iosType: string): string[] {
  if (CorePlatform.isIOS()) return mimetypes.filter((type) => type === iosType);

  const types = mimetypes.filter((type) => type.startsWith(`${family}/`));
  if (CorePlatform.isAndroid()) return types;
  return CoreApp.canRecordMedia() ? types.filter((type) => MediaRecorder.isTypeSupported(type)) : [];
}
