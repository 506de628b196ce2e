/*
 * Serves a fixed list of three push devices and lets a call switch one of them on or off. The list
 * is kept through site.state, and enabling a device changes its object in place, so the next
 * listing shows the new value.
 */
import { type SiteFunctions, siteFunction } from '../function';
import { flag, int, text } from '../parameters';

/**
 * The real clock sets timemodified, in seconds: with daysAgo 30 it lies 2,592,000 seconds back.
 */
const device = (id: number, name: string, model: string, platform: string, version: string, daysAgo: number) => ({
  id,
  appid: 'app',
  name,
  model,
  platform,
  version,
  pushid: `push-${id}`,
  uuid: String(id),
  enable: true,
  timecreated: 0,
  timemodified: Math.floor(Date.now() / 1000) - daysAgo * 86_400,
});
/** These devices are the same for all users. */
const allDevices = () => [
  device(1, 'Phone', 'Pocket 9', 'android-fcm', '14', 1),
  device(2, 'Tablet', 'Slate 2', 'ios-fcm', '17.1', 30),
  device(3, 'Old phone', 'Pocket 5', 'android-fcm', '11', 400),
];

/** Functions for the devices that get push notifications. */
export const devices: SiteFunctions = {
  message_airnotifier_get_user_devices: siteFunction({ appid: text }, (_, { site }) => ({
    devices: site.state(allDevices),
    warnings: [],
  })),
  message_airnotifier_enable_device: siteFunction({ deviceid: int, enable: flag }, ({ deviceid, enable }, { site }) => {
    const found = site.state(allDevices).find(({ id }) => id === deviceid);
    if (found) found.enable = enable;
    // An unknown id changes nothing and is reported through success alone.
    return { success: !!found, warnings: [] };
  }),
  message_airnotifier_is_system_configured: siteFunction({}, () => 1),
};
