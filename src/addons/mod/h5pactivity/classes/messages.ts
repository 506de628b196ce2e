/** What a content tells the window around it. */
export interface AddonModH5PActivityMessage {
  environment: 'kestroapp';
  context: 'h5p';
  action: string;
  component: string;
  statements?: { object?: { id?: string } }[];
  activityId?: string;
  agent?: object;
  stateId?: string;
  /** Only with a state that is to be kept. */
  stateData?: string;
}

/** Messages come from anybody, and may be anything. */
export function isH5PEventForApp(data: unknown): data is AddonModH5PActivityMessage {
  if (typeof data !== 'object' || data === null) return false;
  const { environment, context, component, stateId, stateData } = data as Partial<AddonModH5PActivityMessage>;
  const isText = (value: unknown): boolean => typeof (value ?? '') === 'string';
  return environment === 'kestroapp' && context === 'h5p' && [component, stateId, stateData].every(isText);
}

/** The number in the address by which results name an activity. */
export function getContextId(iri: unknown): number | undefined {
  const id = typeof iri === 'string' ? /\/xapi\/activity\/(\d+)/.exec(iri)?.[1] : undefined;
  return id ? Number(id) : undefined;
}
