import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'

const key: InjectionKey<ShallowRef<HTMLElement | null>> = Symbol('problem place')

/** For whatever holds a form and, in its foot, the button that sends it: see `ProblemPlace`. */
export const provideProblemPlace = () => provide(key, shallowRef(null))
export const useProblemPlace = () => inject(key, null)
