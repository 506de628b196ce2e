/*
 * Builds JSON and HTML responses, and merges the fields of a request into one list.
 */
import { asPhp } from './as-php';

export const json = (answer: unknown): Response =>
  new Response(asPhp(answer), { headers: { 'Content-Type': 'application/json' } });

export const html = (page: string, init: ResponseInit = {}): Response =>
  new Response(page, { ...init, headers: { 'Content-Type': 'text/html; charset=utf-8' } });

/** The fields of a request, from its address and its body. */
export async function readFields(request: Request): Promise<URLSearchParams> {
  const fields = new URL(request.url).searchParams;
  if (request.method !== 'POST') return fields;

  // Appended after those of the address, so `get` returns the address's value if a name is in
  // both.
  new URLSearchParams(await request.text()).forEach((value, name) => fields.append(name, value));
  return fields;
}
