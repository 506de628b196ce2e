/** Tells what the link that led to the installation carried. */
export interface InstallReferrer {
  getReferrer(): Promise<{ referrer?: string }>;
}

// The first page takes it out of the address.
const referrer = new URLSearchParams(location.search).get('referrer') ?? undefined;

/** Without a store, the address that opened the app is that link: `?referrer=…`, as stores take it. */
export function webInstallReferrer(): InstallReferrer {
  return { getReferrer: async () => ({ referrer }) };
}
