/** The numbers of the people whom every fresh service knows. The first five are relatives. */
export const MARYAM = '+989121110001'
export const AMIR = '+989121110002'
export const PARVIN = '+989121110003'
export const SARA = '+989121110004'
export const HAMID = '+989121110005'
/** Both a mother and an occupational therapist. */
export const ELHAM = '+989121110006'
export const REZA = '+989121110007'

/** The families around Maryam in peer care. The first three are hosts: paid, free, and negotiable. */
export const NEIGHBOURS = {
  SHIRIN: '+989121180001',
  LEILA: '+989121180002',
  NARGES: '+989121180003',
  BABAK: '+989121180004',
  MINA: '+989121180005',
  FARIBA: '+989121180006',
} as const
