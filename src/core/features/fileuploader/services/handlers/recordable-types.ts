import { CoreApp } from '@/core/services/app';
import { CorePlatform } from '@/core/services/platform';

export function canRecord(): boolean {
  return CorePlatform.isMobile() || (CoreApp.canGetUserMedia() && CoreApp.canRecordMedia());
}

/**
 * Those of the types that the device records.
 *
 * @param iosType The only one on iOS.
 */
export function getRecordableTypes(mimetypes: string[], family: 'audio' | 'video', iosType: string): string[] {
  if (CorePlatform.isIOS()) return mimetypes.filter((type) => type === iosType);

  const types = mimetypes.filter((type) => type.startsWith(`${family}/`));
  if (CorePlatform.isAndroid()) return types;
  return CoreApp.canRecordMedia() ? types.filter((type) => MediaRecorder.isTypeSupported(type)) : [];
}
