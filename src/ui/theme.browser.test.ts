import { afterEach, expect, test } from 'vitest';
import './theme.css';

afterEach(() => {
  document.documentElement.lang = 'en';
  document.body.replaceChildren();
});

const directionOf = (html: string) => {
  document.body.innerHTML = html;
  return getComputedStyle(document.body.firstElementChild as Element).direction;
};

test.each([
  ['<p>5 كم</p>', 'rtl', 'a figure in front does not turn the line'],
  ['<span>Velmora رصيد</span>', 'rtl', 'nor does a Latin word'],
  ['<dd>12 <span>كوب</span></dd>', 'rtl', 'a value with its unit'],
  ['<label>قرأت <a href="/">الشروط</a></label>', 'rtl', 'a text with a link'],
  ['<div><span>الماء</span><span>9</span></div>', 'ltr', 'a row keeps its order'],
  ['<dd>نص<div role="progressbar"></div></dd>', 'ltr', 'a bar fills from the same side'],
  ['<p dir="ltr">+90 555</p>', 'ltr', 'a phone number'],
  ['<input value="Deniz">', 'ltr', 'what is typed'],
])('in Arabic %s runs %s: %s', (html, direction) => {
  document.documentElement.lang = 'ar';
  expect(directionOf(html)).toBe(direction);
  document.documentElement.lang = 'tr';
  expect(directionOf(html)).toBe('ltr');
});
