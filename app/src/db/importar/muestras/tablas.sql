-- An invented shop in tables with the names that the import reads.
CREATE TABLE c_forma_pago(idc_forma_pago INT PRIMARY KEY, descripcion_f_pago VARCHAR(40), clave VARCHAR(5));
INSERT INTO c_forma_pago VALUES (1,'Efectivo','01'), (7,'Crédito','99'), (8,'APARTADO','99');

CREATE TABLE cliente(uuid_cliente CHAR(36) PRIMARY KEY, razon_social VARCHAR(80) COMMENT 'nombre; completo',
    telefono VARCHAR(20), calle TEXT, numero_ext VARCHAR(8), colonia TEXT, ciudad TEXT, nota TEXT, email TEXT,
    lim_credito DECIMAL(12,4), bDefault TINYINT(1) DEFAULT 0, is_active TINYINT(1), KEY(razon_social));
INSERT INTO cliente VALUES
    ('c1','Mostrador',NULL,NULL,NULL,NULL,NULL,NULL,NULL,0,1,1),
    ('c2','PÚBLICO EN GENERAL',NULL,NULL,NULL,NULL,NULL,NULL,NULL,0,0,1),
    ('c3',' maría o''higgins ','(614) 555-0101','Niños Héroes','12',' ','Delicias',
     'Dijo: "luego"; -- (sí),\n\\ 👗','maria@example.com',1500,0,1),
    ('c4','Inés Baja',NULL,NULL,NULL,NULL,NULL,NULL,'ines@example.com',NULL,0,0),
    ('c5','Olga Ida',NULL,NULL,NULL,NULL,NULL,NULL,NULL,NULL,0,0);

CREATE TABLE venta(uuid_venta CHAR(36) PRIMARY KEY, n_ticket VARCHAR(20), uuid_cliente CHAR(36), idc_forma_pago INT,
    total DOUBLE, f_alta DATETIME, dFechaVencimientoApartado DATE, bApartadoDevuelto TINYINT(1), is_paid TINYINT(1),
    is_active TINYINT(1));
INSERT INTO venta VALUES
    ('v1',NULL,'C3',7,500,'2025-02-01 10:00:00',NULL,0,0,1),
    ('v2',NULL,'c3',7,99.5,'2025-01-15 18:30:00',NULL,0,0,1),
    ('v3',NULL,'c3',7,700,'2024-01-01 09:00:00',NULL,0,1,1), -- marked as paid
    ('v4',NULL,'c3',7,700,'2024-01-01 09:00:00',NULL,0,0,0), -- deleted
    ('v5',NULL,'c3',1,700,'2024-01-01 09:00:00',NULL,0,0,1), -- cash
    ('v6',NULL,'c3',7,40,'2024-01-01 09:00:00',NULL,0,0,1),  -- overpaid
    ('v7',NULL,'c4',7,60,'2025-03-01 12:00:00',NULL,0,0,1),
    ('v8','2503121430051','c3',8,800,'2025-03-12 14:30:05','2025-04-12',0,0,1),
    ('v9',NULL,'c3',8,300,'2025-03-12 15:00:00','2025-04-12',1,0,1), -- returned
    ('va',NULL,'nadie',8,300,'2025-03-12 15:00:00','2025-04-12',0,0,1);

CREATE TABLE abono(id INT AUTO_INCREMENT PRIMARY KEY, uuid_venta CHAR(36), cantidad_abono DECIMAL(12,2), is_active INT);
INSERT INTO abono VALUES (1,'v1',200,1), (2,'V1',100,1), (3,'v1',50,0), (4,'v6',45,1), (5,'v8',1000,1);

CREATE TABLE bitacora(texto TEXT);
INSERT INTO bitacora VALUES ('; INSERT INTO cliente VALUES (''c9'',''Nadie'');');
