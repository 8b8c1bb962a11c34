import { globSync, readFileSync } from 'node:fs'
import type { Router } from 'express'
import { expect, test } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'
import { createRoutes } from './index.ts'

function routesOf({ stack }: Router): string[] {
  return stack.flatMap(({ route, handle }) => {
    if (route) return route.stack.map(({ method }) => `${method.toUpperCase()} ${route.path}`)
    return 'stack' in handle ? routesOf(handle as Router) : []
  })
}

test('every route that a feature declares is answered', async () => {
  const answered = routesOf(createRoutes(await startLocalServer()))
  const contracts = globSync('app/contracts/features/*.ts').map(file => readFileSync(file, 'utf8'))
  const declared = contracts.flatMap(text => text.match(/(?<=^ {2}')[A-Z]+ \/[^']*(?=': \()/gm) ?? [])
  expect(declared).toContain('POST /settings')
  expect(declared.filter(route => !answered.includes(route))).toEqual([])
})
