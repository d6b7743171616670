import './app/tokens.css'
import './app/base.css'
import './platform/theme'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './app/App.vue'
import { loadPage, PAGE_PATHS } from './app/routes'
import { $tr, startLocale } from './locale'
import { startPages } from './platform/pages'

await Promise.all([startLocale(), startPages(PAGE_PATHS, loadPage)])

const app = createApp(App).use(createPinia())
app.config.globalProperties.$tr = $tr
app.mount('#app')
