import { expect, test } from 'vitest'
import { isAllowedExternalUrl } from './external-links.ts'

test.each([
  ['http://127.0.0.1:4567/api/spotify/login?state=1', true],
  ['https://127.0.0.1:4567/api/spotify/login', false],
  ['http://127.0.0.2:4567/api/spotify/login', false],
  ['http://localhost/api/spotify/login/', false],
  ['http://localhost:3000/settings', false],
  [' https://zintra.example/terms ', true],
  ['https://WWW.zintra.example', true],
  ['http://zintra.example/terms', false],
  ['https://shop.zintra.example', false],
  ['https://zintra.example.attacker.example', false],
  ['https://zintra.example@attacker.example', false],
  ['https://discord.gg/zintra', true],
  ['/terms', false],
  ['', false],
  ['javascript:alert(1)', false],
])('a page may open "%s": %s', (url, allowed) => {
  expect(isAllowedExternalUrl(url)).toBe(allowed)
})
