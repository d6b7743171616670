import { inject, provide, type InjectionKey, type Ref } from 'vue'

type Place = Readonly<Ref<HTMLElement | null>>
const key: InjectionKey<Place> = Symbol('problem place')

/** A sheet's foot has a place above its buttons, where the sheet's form says what went wrong. */
export const provideProblemPlace = (place: Place) => provide(key, place)
export const useProblemPlace = () => inject(key, null)
