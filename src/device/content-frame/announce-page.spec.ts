/*
 * Checks where the script is put into a page, and that pages without a readable start come back as
 * the same object.
 */
import { expect, it } from 'vitest';
import { announcePage } from './announce-page';

it.each([
  ['', '<html><title>x</title>'],
  ['\uFEFF<!-- a tool -->\n<!DOCTYPE html PUBLIC "x">\n', '<html>'],
  ['<?xml version="1.0"?><!doctype html>', '<p>é'],
])('announces a page after %o', async (start, rest) => {
  const text = await (await announcePage(new Blob([start, rest]))).text();
  expect(text.replace(/<script>.*<\/script>/, '|')).toBe(`${start.replace('\uFEFF', '')}|${rest}`);
});

// UTF-16 bytes, and a comment of 5000 characters that doesn't end within the 4096 bytes that are
// read.
it.each([new Uint8Array([255, 254, 60, 0]), `<!--${'x'.repeat(5000)}--><!doctype html>`])(
  'leaves alone what it can’t read',
  async (page) => {
    const blob = new Blob([page]);
    expect(await announcePage(blob)).toBe(blob);
  },
);
