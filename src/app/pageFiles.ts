import type { Component } from 'vue'

type PageModule = { default: Component }

/** A page's component is the one file in its folder with a name that ends in "Page". */
const files = {
  ...import.meta.glob<PageModule>(['../pages/**/*Page.vue', '!../pages/index/index/*', '!../pages/dev/**']),
  ...(import.meta.env.TORVANE_FOR_DEVELOPERS === 'true'
    ? import.meta.glob<PageModule>('../pages/dev/**/*Page.vue')
    : {}),
}
const loaders = new Map(
  Object.entries(files).map(([file, load]) => [file.slice(2, file.lastIndexOf('/')), load]),
)

export const importPage = (path: string): Promise<PageModule> => loaders.get(path)!()
