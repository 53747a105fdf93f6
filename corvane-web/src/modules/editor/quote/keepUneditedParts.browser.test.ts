import { expect, it } from 'vitest';
import { keepUneditedParts } from './keepUneditedParts.ts';

const column = (text: string) => `<div style="float:left;zoom:1">${text}</div>`;
const dark = (text: string) => `<div><div style="background:#123;color:white">${text}</div></div>`;
const image = '<img src="a.png">';

it.each([
  {
    name: 'typed text goes into the block it was typed in',
    original: `<div>${column('One')}${column('Two')}</div><dl><dd>Three</dd></dl>`,
    written: '<div>One</div><div>Two</div><div>Three</div>',
    edited: '<div>One</div><div>Two!</div><div>Three</div>',
    expected: `<div>${column('One')}${column('Two!')}</div><dl><dd>Three</dd></dl>`,
  },
  {
    name: 'text keeps the font that the editor has put on its block',
    original: '<div zoom="1"><font color="red">One</font></div><p>Two</p>',
    written: '<div style="color: red">One</div><p>Two</p>',
    edited: '<div style="color: red">One!</div><p>Two</p>',
    expected: '<div zoom="1"><span style="color: red;">One!</span></div><p>Two</p>',
  },
  {
    name: 'a frame stays around text that has changed as a whole',
    original: dark('<h2>One</h2><p>Two</p>'),
    written: '<div style="background:#123;color:white"><h2>One</h2><p>Two</p></div>',
    edited: '<div style="background:#123;color:white"><h2>On</h2><p>e</p><p>Twice</p></div>',
    expected: dark('<h2>On</h2><p>e</p><p>Twice</p>'),
  },
  {
    name: 'a line is doubled',
    original: '<p zoom="1">A</p><p zoom="2">B</p>',
    written: '<p>A</p><p>B</p>',
    edited: '<p>A</p><p>B</p><p>B</p>',
    expected: '<p zoom="1">A</p><p>B</p><p zoom="2">B</p>',
  },
  {
    name: 'several edits are told apart',
    original: '<p zoom="1">A</p><p zoom="2">B</p><p><br></p><p zoom="3">C</p><p zoom="4">D</p>',
    written: '<p>A</p><p>B</p><p><br></p><p>C</p><p>D</p>',
    edited: '<p>A</p><p>New</p><p>B</p><p>C</p>',
    expected: '<p zoom="1">A</p><p>New</p><p zoom="2">B</p><p zoom="3">C</p>',
  },
  {
    name: 'a table row and a picture are removed',
    original: `<table zoom="1"><tbody><tr><td>A</td></tr><tr><td>B</td></tr></tbody></table><p zoom="1">C</p><center>${image}</center>`,
    written: `<table><tbody><tr><td>A</td></tr><tr><td>B</td></tr></tbody></table><p>C</p><div>${image}</div>`,
    edited: '<table><tbody><tr><td>B</td></tr></tbody></table><p>C</p>',
    expected: '<table zoom="1"><tbody><tr><td>B</td></tr></tbody></table><p zoom="1">C</p>',
  },
  {
    name: 'a quote whose whole text is replaced is not doubled',
    original: '<blockquote><hr><ol><li>One<ol><li>Two</li></ol></li></ol></blockquote>',
    written: '<blockquote><hr><ol><li>One</li><ol><li>Two</li></ol></ol></blockquote>',
    edited: '<blockquote><span>New</span></blockquote>',
    expected: '<blockquote><span>New</span></blockquote>',
  },
  {
    name: 'text that is taken out of a list leaves it',
    original: '<blockquote><ul><li>One<ul><li>Two</li><li>Three</li></ul></li></ul></blockquote>',
    written: '<blockquote><ul><li>One</li><ul><li>Two</li><li>Three</li></ul></ul></blockquote>',
    edited:
      '<blockquote><ul><li>One</li></ul><div>Two</div><ul><ul><li>Three</li></ul></ul></blockquote>',
    expected:
      '<blockquote><ul><li>One</li></ul><div>Two</div><ul><ul><li>Three</li></ul></ul></blockquote>',
  },
  {
    name: 'edited code keeps its lines',
    original: '<p zoom="1">One</p><pre zoom="1">a\nb</pre>',
    written: '<p>One</p><pre><div>a\nb</div></pre>',
    edited: '<p>One</p><pre><div>a\nb</div><div>c</div></pre>',
    expected: '<p zoom="1">One</p><pre zoom="1">a\nb<div>c</div></pre>',
  },
  {
    name: 'the editor has the say where the original has another text',
    original: '<p zoom="1">One</p><p>lost</p>',
    written: '<p>One</p>',
    edited: '<p>One!</p>',
    expected: '<p>One!</p>',
  },
])('$name', ({ original, written, edited, expected }) => {
  expect(keepUneditedParts(original, written, edited)).toBe(expected);
});
