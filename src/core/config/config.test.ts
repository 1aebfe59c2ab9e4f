import { expect, test } from 'vitest';
import { resolveConfigUrl } from './config.ts';

const builtIn = 'https://velmora.example/';

test.each([
  { value: ' https://api.example.org// ', address: 'https://api.example.org', why: 'slashes at the end go' },
  { value: 'YOUR-SERVER', address: 'https://velmora.example', why: 'a placeholder counts as unset' },
  { value: 'Degistir: adres', address: 'https://velmora.example', why: 'the Turkish placeholder too' },
  { value: '  ', address: 'https://velmora.example', why: 'white space is nothing' },
  { value: 'https://example.com', address: 'https://example.com', why: 'only the beginning makes a placeholder' },
])('$value gives $address: $why', ({ value, address }) => {
  expect(resolveConfigUrl(value, builtIn)).toBe(address);
});
