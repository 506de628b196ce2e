/** Reads the data that came with the link through which the app was installed. */
export interface InstallReferrer {
  getReferrer(): Promise<{ referrer?: string }>;
}

// Read at once, as the first page of the app removes it from the address.
const referrer = new URLSearchParams(location.search).get('referrer') ?? undefined;

/**
 * A web app has no store that could pass the data on. Here they are the parameter `?referrer=…` of the address that
 * opens the app, in the form that stores use.
 */
export function webInstallReferrer(): InstallReferrer {
  return { getReferrer: async () => ({ referrer }) };
}
